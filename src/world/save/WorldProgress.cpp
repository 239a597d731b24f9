#include "world/save/WorldProgress.h"
#include "engine/core/Date.h"
#include "engine/core/FolderLock.h"
#include "engine/core/Hash.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/regions/VaelRegions.h"
#include "services/crew/VaelCrew.h"
#include "services/dev/VaelMarkers.h"
#include "services/text/DiskTrouble.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldChunk.h"
#include "world/ground/WorldGround.h"
#include "world/save/CrewWorldCopy.h"
#include "world/save/VaelProgressCompaction.h"
#include "world/save/VaelProgressStore.h"
#include "world/save/VaelSaveSlots.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace {

constexpr double RetrySeconds = 30; // the most that passes between a failed save and the next attempt
// The least time between a save and the next one that `Save` has asked for, so that a busy builder doesn't
// keep the disk busy.
constexpr double BetweenWantedSeconds = 5;
constexpr double ShownEverySeconds = 60;
// How long the end of a world waits for its last save. A slower one is finished in the background.
constexpr double ReleaseSeconds = 10;
constexpr double LateSeconds = 20; // after which the player is told that the save is late
constexpr double LongestFrame = 1; // seconds; the rest of a longer frame doesn't count as played

/// The settings that decide what a world is like, in the form in which saves hold them.
struct WorldDefinition {
    const VaelSettings& settings;
    template <class V> void Visit(V& v) { settings.VisitGeneration(v); }
};

VaelProgressStore::World Definition(const VaelSettings& settings, const VaelRegions& regions) {
    std::string json = ToJson(WorldDefinition{settings});
    return {Sha256Hex("vael-v1:" + json), json, settings.seed, regions.Count()};
}

/// Why a saved world doesn't start.
std::string ForPlayer(const std::exception& error) {
    if (dynamic_cast<const FolderInUse*>(&error))
        return std::string(VaelLoc::T("Another game on this computer is playing this world."));
    if (auto* refused = dynamic_cast<const FileError*>(&error)) return DiskTrouble(*refused);
    if (dynamic_cast<const NewerSave*>(&error))
        return std::string(VaelLoc::T("A newer version of the game has saved this world."));
    return std::string(VaelLoc::T("This world's save can't be read. It stays as it is."));
}

} // namespace

WorldProgress::WorldProgress(VaelWorld& world) : world(world), live(world) {}
WorldProgress::~WorldProgress() = default;

// Starting a world

Task<std::shared_ptr<VaelProgressStore>>
WorldProgress::Open(std::shared_ptr<const VaelRegions> regions) const {
    const VaelSettings& settings = world.settings;
    if (!settings.persistCleaning || VaelCrew::Joined()) // a guest plays in their host's world
        return DoneTask(std::shared_ptr<VaelProgressStore>());
    auto definition = Definition(settings, *regions);
    std::string folder = VaelSaveSlots::Root(definition.identity);
    auto compact = [regions, settings](VaelChunkSnapshot& chunk, const VaelProgressStore::States& states) {
        VaelProgressCompaction::Compact(chunk, states, *regions, settings);
    };
    return VaelProgressStore::LastSaves().Then([folder, definition, compact](auto&) {
        return std::make_shared<VaelProgressStore>(folder, definition, compact);
    });
}

void WorldProgress::Begin(const Task<std::shared_ptr<VaelProgressStore>>& opening,
                          std::shared_ptr<const VaelRegions> regions) {
    nextSave = Time::Unscaled() + world.settings.autosaveSeconds;
    try {
        store = opening.Result();
        if (store) return TakeOver(std::move(regions));
    } catch (const std::exception& error) {
        LogError("The saved world can't be played: {}", error.what());
        throw std::runtime_error(ForPlayer(error));
    }
    auto copy = CrewWorldCopy::Current();
    world.sections.Begin(regions, copy ? std::span(copy->regions) : std::span<const VaelRegionState>());
    world.Restore(copy ? copy->loose : VaelLooseDustSnapshot());
}

void WorldProgress::TakeOver(std::shared_ptr<const VaelRegions> regions) {
    if (!store->Recovered().empty()) LogWarning("{}", store->Recovered());
    fresh = store->IsNew();
    const VaelLooseDustSnapshot& saved = *store->Found();
    world.sections.Begin(regions, store->FoundStates());
    bool cleaned =
        std::ranges::any_of(store->FoundStates(), [](auto state) { return state != VaelRegionState::Open; });
    if (regions->Even() && saved.regionGrid < 1 && cleaned) {
        world.sections.Begin(regions, world.sections.Migrate(store->FoundStates()));
        MarkDirty();
    }
    world.Restore(saved);
    world.dust.readSaved = [store = store](int chunk) { return store->ReadChunk(chunk); };
    slot = VaelSaveSlots::Elsewhere() ? 0 : VaelSaveSlots::Active();
    filmSeen = slot == 0;
    if (auto noted = VaelSaveSlots::Find(slot)) {
        RaisePlaySeconds(noted->playSeconds);
        // Older summaries don't say whether the film was seen, so they count as seen. But only a finished
        // world can have shown it.
        bool finished = std::ranges::count(world.sections.States(), VaelRegionState::Open) == 0;
        filmSeen |= noted->filmSeen && finished;
    }
    live.Read(*store, Definition(world.settings, *regions).identity);
    restored = true;
    WarmRecords();
}

void WorldProgress::ShowSavedChunks() {
    if (!store) return;
    std::vector<WorldChunk*> saved;
    for (auto& [id, chunk] : store->Current()->chunks) {
        if (id < 0 || id >= int(world.ground.Chunks().size())) continue;
        WorldChunk& shown = *world.ground.Chunks()[size_t(id)];
        shown.saving.archived = true;
        shown.cleaning.coarseDust = chunk.coarse;
        saved.push_back(&shown);
    }
    world.ground.ShowFarDust(saved);
}

void WorldProgress::RaisePlaySeconds(double seconds) {
    if (std::isfinite(seconds)) playSeconds = std::max(playSeconds, seconds);
}

// When to save

void WorldProgress::SaveWithin(double seconds) {
    MarkDirty();
    nextSave = std::min(nextSave, Time::Unscaled() + seconds);
}

void WorldProgress::Save() {
    MarkDirty();
    wanted = true;
}

void WorldProgress::Step() {
    ProfileScope scope(VaelMarkers::Progress);
    double now = Time::Unscaled();
    if (watched.Done()) {
        watched = pendingSave;
        watchedSince = now;
    }
    playSeconds += std::min(double(Time::UnscaledDelta()), LongestFrame);
    live.Step();
    if (now >= nextSave) {
        nextSave = now + world.settings.autosaveSeconds;
        if (dirty) {
            wanted = true;
            nextWanted = 0;
            if (now >= nextShown) showNext = true;
        }
    }
    if (!pendingSave.Failed() || std::exchange(reported, true)) return;
    resting = false;
    SaveWithin(RetrySeconds);
    LogError("Vael save failed; progress remains in memory and is saved again in {} s. {}", int(RetrySeconds),
             pendingSave.Error());
}

bool WorldProgress::Late() const { return !watched.Done() && Time::Unscaled() > watchedSince + LateSeconds; }

void WorldProgress::TakeWantedSave() {
    if (!wanted || Time::Unscaled() < nextWanted) return;
    Take();
    if (std::exchange(showNext, false)) Show();
}

Task<void> WorldProgress::Save(bool completeStrokes) {
    if (completeStrokes) world.strokes.CompletePending();
    Take();
    Show();
    return pendingSave;
}

Task<void> WorldProgress::SaveUntouched() {
    if (!store) return DoneTask();
    world.strokes.CompletePending();
    Take();
    store->BackUp(Format("before-reset-{}", int64_t(Time::UtcSeconds())));
    auto record = FreeRecord();
    world.Snapshot(*record);
    record->touchedRegions.clear();
    auto states = std::make_shared<VaelProgressStore::States>(world.sections.States().size());
    auto dust = VaelChunkSnapshot().SeenFromAfar();
    std::vector<std::shared_ptr<VaelChunkSnapshot>> chunks;
    for (auto& [id, saved] : store->Current()->chunks)
        chunks.push_back(std::make_shared<VaelChunkSnapshot>(VaelChunkSnapshot{.id = id, .coarse = dust}));
    reported = false;
    resting = true;
    return pendingSave = store->Save(states, chunks, record);
}

void WorldProgress::Show() {
    if (!store || resting) return;
    nextShown = Time::Unscaled() + ShownEverySeconds;
    SaveShown(pendingSave);
}

void WorldProgress::Release() {
    if (!store) return;
    if (std::exchange(restored, false)) SaveLast(); // a half-loaded world must not replace the good save
    live.Finish();
    world.dust.readSaved = nullptr;
    store.reset();
}

void WorldProgress::SaveLast() {
    try {
        if (!Save(true).Wait(ReleaseSeconds))
            LogError("Vael save still running after {} s; leaving without it.", int(ReleaseSeconds));
        else if (pendingSave.Failed())
            LogError("Could not finish saving vael progress: {}", pendingSave.Error());
    } catch (const std::exception& error) {
        LogError("Could not finish saving vael progress: {}", error.what());
    }
}

// What to save

std::shared_ptr<VaelLooseDustSnapshot> WorldProgress::FreeRecord() {
    for (auto& record : records) {
        if (record.use_count() == 1) return record;
    }
    return records.emplace_back(std::make_shared<VaelLooseDustSnapshot>());
}

/// Allocates records in advance. Otherwise the first saves of a large world would allocate megabytes of
/// memory while players are playing.
void WorldProgress::WarmRecords() {
    try {
        auto first = FreeRecord(); // a second record is needed while the first is written
        world.Snapshot(*first);
        world.Snapshot(*FreeRecord());
    } catch (const std::exception&) { // the first save will report it
    }
}

void WorldProgress::Take() {
    wanted = false;
    if (!store || resting) return;
    reported = false;
    ProfileScope scope(VaelMarkers::Save);
    nextWanted = Time::Unscaled() + BetweenWantedSeconds;

    // Everything that can fail comes first, so that nothing counts as saved by mistake.
    std::vector<WorldChunk*> changed;
    std::vector<std::shared_ptr<VaelChunkSnapshot>> snapshots;
    try {
        auto record = FreeRecord();
        {
            ProfileScope filling(VaelMarkers::SaveSnapshot);
            world.Snapshot(*record);
        }
        for (auto& chunk : world.ground.Chunks()) {
            // A chunk without a mask has nothing new to save. Its saved state stays as it is, even if it
            // can't be read now.
            if (!chunk->saving.dirty || !chunk->cleaning.mask) continue;
            changed.push_back(chunk.get());
            snapshots.push_back(world.dust.SnapshotOf(*chunk));
        }
        pendingSave = store->Save(world.sections.SharedStates(), snapshots, record, NoteForMenu());
    } catch (...) {
        Promise<void> failed;
        failed.Fail(std::current_exception());
        pendingSave = failed.GetTask();
        return;
    }
    dirty = false;
    for (size_t i = 0; i < changed.size(); i++) {
        changed[i]->saving.pending = snapshots[i];
        changed[i]->saving.archived = true;
        changed[i]->saving.dirty = false;
        changed[i]->saving.savedRevision = changed[i]->saving.revision;
    }
    live.Write();
}

std::function<void()> WorldProgress::NoteForMenu() const {
    if (slot == 0) return nullptr;
    VaelSaveSlots::Summary save{.lastPlayedTicks = UtcTicks(),
                                .dollars = world.money.Balance().ToDouble(),
                                .regions = world.sections.CompletedCount(),
                                .playSeconds = playSeconds,
                                .filmSeen = filmSeen};
    return [slot = slot, save] { VaelSaveSlots::Record(slot, save); };
}
