#include "screens/dev/BenchmarkWorld.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "services/session/VaelSession.h"
#include "world/save/VaelProgressStore.h"
#include "world/save/VaelSaveSlots.h"

#include <filesystem>

namespace {
std::string Copy() { return Application::Facts().cacheFolder + "/benchmark"; }
} // namespace

void BenchmarkWorld::Play(const std::string& folder) {
    files::Delete(Copy());
    files::CreateFolder(Copy());
    if (files::Exists(folder))
        std::filesystem::copy(folder, Copy(), std::filesystem::copy_options::recursive);
    VaelSaveSlots::PlayElsewhere(Copy());
    VaelSession::StartShift();
}

Routine BenchmarkWorld::Leave() {
    if (VaelSession::InGame() && !VaelSession::Loading()) VaelSession::ReturnToMenu();
    co_await Until{[] { return VaelSession::InMenu() && !VaelSession::Loading(); }};
    VaelProgressStore::FinishAll();
    VaelSaveSlots::PlayElsewhere("");
    files::Delete(Copy());
}
