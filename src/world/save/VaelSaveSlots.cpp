#include "world/save/VaelSaveSlots.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/FolderLock.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Preferences.h"
#include "engine/core/Trash.h"
#include "world/save/VaelProgressStore.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>

namespace {

constexpr const char *ActiveKey = "Halvane.SaveSlot", *SummaryFile = "/slot.json";

constexpr int64_t LastTick = 3'155'378'975'999'999'999; // of the year 9999
constexpr double MostDollars = 1e20;
constexpr size_t IdentityLength = 64; // of the hash that names a world's folder

bool migrated = false; // whether this process has called `Migrate`
std::string& ElsewhereFolder() {
    static std::string folder;
    return folder;
}

std::optional<VaelSaveSlots::Summary> ReadSummary(const std::string& path) {
    if (!files::Exists(path)) return std::nullopt;
    std::string text = files::ReadText(path);
    try {
        VaelSaveSlots::Summary summary;
        summary.filmSeen = true; // older summaries don't have this field
        FromJson(text, summary);
        if (summary.Sound()) return summary;
    } catch (const std::exception&) { // the backup may be better
    }
    return std::nullopt;
}

} // namespace

/// A damaged summary must not reach the menu's dates and figures.
bool VaelSaveSlots::Summary::Sound() const {
    return lastPlayedTicks >= 0 && lastPlayedTicks <= LastTick && std::abs(dollars) <= MostDollars &&
           regions >= 0 && playSeconds >= 0 && std::isfinite(playSeconds);
}

std::string VaelSaveSlots::Folder() { return Application::Facts().dataFolder + "/VaelSessions"; }
std::string VaelSaveSlots::SlotFolder(int slot) { return Folder() + "/slot-" + std::to_string(slot); }
void VaelSaveSlots::PlayElsewhere(std::string worldFolder) { ElsewhereFolder() = std::move(worldFolder); }
bool VaelSaveSlots::Elsewhere() { return !ElsewhereFolder().empty(); }

std::string VaelSaveSlots::Root(const std::string& worldIdentity) {
    if (Elsewhere()) return ElsewhereFolder();
    Migrate();
    return SlotFolder(Active()) + "/" + worldIdentity;
}

int VaelSaveSlots::Active() { return std::clamp(Preferences::GetInt(ActiveKey, 1), 1, Count); }
void VaelSaveSlots::SetActive(int slot) {
    Preferences::SetInt(ActiveKey, std::clamp(slot, 1, Count));
    Preferences::Save();
}

bool VaelSaveSlots::Used(int slot) {
    Migrate();
    std::string folder = SlotFolder(slot);
    try {
        return files::Exists(folder + SummaryFile) || !files::ListFolders(folder).empty();
    } catch (const FileError&) {
        return true; // no new world may begin where there may be one
    }
}

std::optional<VaelSaveSlots::Summary> VaelSaveSlots::Read(int slot) {
    try {
        return Find(slot);
    } catch (const FileError&) {
        return std::nullopt;
    }
}

std::optional<VaelSaveSlots::Summary> VaelSaveSlots::Find(int slot) {
    std::string path = SlotFolder(slot) + SummaryFile;
    auto summary = ReadSummary(path);
    return summary ? summary : ReadSummary(path + ".bak");
}

void VaelSaveSlots::Record(int slot, Summary save) {
    try {
        Summary before = Find(slot).value_or(Summary());
        save.playSeconds = std::isfinite(save.playSeconds) ? std::max(save.playSeconds, before.playSeconds)
                                                           : before.playSeconds;
        files::CreateFolder(SlotFolder(slot));
        files::WriteText(SlotFolder(slot) + SummaryFile, ToJson(save), Existing::BackUp);
    } catch (const std::exception& error) {
        LogWarning("Could not record the save slot summary: {}", error.what());
    }
}

void VaelSaveSlots::Delete(int slot) {
    Migrate();
    VaelProgressStore::FinishAll();
    std::vector<std::unique_ptr<FolderLock>> worlds; // lock all first, as another game may be playing one
    for (const std::string& world : files::ListFolders(SlotFolder(slot)))
        worlds.push_back(std::make_unique<FolderLock>(SlotFolder(slot) + "/" + world));
    // Small children who press any key delete worlds as well.
    if (!MoveToTrash(SlotFolder(slot))) files::Delete(SlotFolder(slot));
}

// Older saves lie beside the slots' folders. They are moved into slot 1. Players may keep backups there under
// other names. Those must stay, or they would be deleted together with slot 1.
void VaelSaveSlots::Migrate() {
    if (std::exchange(migrated, true)) return;
    try {
        for (const std::string& name : files::ListFolders(Folder())) {
            std::string to = SlotFolder(1) + "/" + name;
            if (name.size() != IdentityLength || files::Exists(to)) continue;
            files::CreateFolder(SlotFolder(1));
            files::Move(Folder() + "/" + name, to);
        }
    } catch (const std::exception& error) {
        LogWarning("Could not move older saves into slot 1: {}", error.what());
    }
}

void VaelSaveSlots::ResetState() {
    migrated = false;
    PlayElsewhere("");
}
