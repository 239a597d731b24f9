#include "TestGame.h"
#include "TestMoon.h"
#include "engine/core/Application.h"
#include "engine/core/Preferences.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/platform/Window.h"
#include "screens/onboarding/VaelFirstShift.h"
#include "services/settings/VaelUserSettings.h"
#include "world/capsules/WorldCapsules.h"
#include "world/save/VaelProgressStore.h"
#include "world/save/VaelSaveSlots.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <stdexcept>
#include <unistd.h>

namespace {

/// Keeps tests from reading or changing what the player of this computer has saved.
struct OwnFolder {
    std::filesystem::path path =
        std::filesystem::temp_directory_path() / ("vael-test-" + std::to_string(getpid()));
    OwnFolder() { Application::Facts().dataFolder = path; }
    ~OwnFolder() {
        std::error_code changing; // the preferences may still be being written
        std::filesystem::remove_all(path, changing);
    }
};

/// Worlds are saved when they end, which must happen before the program ends.
struct LastSaves : testing::Environment {
    void TearDown() override {
        Scenes::UnloadAll();
        VaelProgressStore::FinishAll();
    }
};
[[maybe_unused]] const auto* lastSaves = testing::AddGlobalTestEnvironment(new LastSaves);

} // namespace

void TestGame::StartFresh() {
    static OwnFolder folder;
    TestMoon::StartGame();
    Preferences::Delete(VaelUserSettings::PreferenceKey);
    // Saves that still run need the services, which are reset next.
    for (VaelWorld* world : FindAll<VaelWorld>()) world->progress.PendingSave().Wait();
    ResetServices();
    Window::SetSize({1920, 1080});
}

TestGame::TestGame(bool fresh) {
    // Whether the last test asked for a fresh world. Such a test may change its world for good, so the next
    // test gets a fresh one as well.
    static bool changed = false;
    fresh |= std::exchange(changed, fresh);
    StartFresh();
    bool playing =
        Scenes::Active() == "VaelPrototype" && FindFirst<VaelWalker>() && FindAll<VaelWorld>().size() == 1;
    if (!playing || fresh) Scenes::UnloadAll(); // another test's moon would be in the way
    if (fresh) VaelSaveSlots::Delete(VaelSaveSlots::Active());
    if (fresh || !playing) Restart();
    // Another test may have left capsules in the world, or in the save that was just loaded.
    WorldCapsules& capsules = World().capsules;
    while (capsules.Count() > 0) capsules.RemoveCapsule(capsules.All().front().id);
    if (fresh) return;
    while (Screen* screen = Screen::Topmost()) screen->Close();
    Player().SetHeld(false);
    Player().SetFlying(false, false);
    while (!Player().IsFirstPersonView()) Player().CycleView();
    Player().ReturnToStation();
    Land();
}

TestGame::~TestGame() {
    Input::ReleaseAll();
    if (pad) Input::RemoveGamepad(pad);
}

void TestGame::Restart(bool indoors, std::string_view scene) {
    if (indoors) { // without a save, the player begins next to a bunk
        Scenes::UnloadAll();
        VaelSaveSlots::Delete(VaelSaveSlots::Active());
    }
    Scenes::LoadNow(scene);
    Await([&] { return World().ground.Ready() || !World().ground.Failure().empty(); });
    if (!World().ground.Ready())
        throw std::runtime_error("The world didn't start. " + World().ground.Failure());
    Land();
    VaelFirstShift::Skip(Player());
    if (indoors) return;
    Player().ReturnToStation();
    Land();
}

bool TestGame::ComesToRest() {
    return Until([&] { return Player().Grounded() && Length(Player().OwnVelocity()) < 0.02f; });
}

void TestGame::Land() {
    if (!ComesToRest()) throw std::runtime_error("The player didn't land.");
}

bool TestGame::WalkTo(Vec3 point) {
    auto left = [&] { return ProjectOnPlane(point - Player().Object().Position(), Player().Up()); };
    auto arrives = [&] {
        Player().Face(Normalize(left()), 0); // corrects the direction, since the player slides in bends
        return Length(left()) < 0.35f;
    };
    for (int tries = 0; tries < 3 && !arrives(); tries++) { // the player may slide past the point
        Hold(Key::W);
        bool there = Until(arrives, 8);
        LetGo(Key::W);
        if (!ComesToRest() || !there) return false;
    }
    return true;
}

void TestGame::Equip(std::string_view tool) {
    WorldInventories& inventories = World().inventories;
    inventories.GiveTool(PlayerId::Host(), tool);
    inventories.SetTrialEquipment(PlayerId::Host(), 30, 0);
    if (Answer assigned = inventories.TryAssignTool(PlayerId::Host(), tool, 0); !assigned)
        throw std::runtime_error(assigned.Text());
    Frames(2);
}

VaelWorld& TestGame::World() const { return *FindFirst<VaelWorld>(); }
VaelWalker& TestGame::Player() const { return *FindFirst<VaelWalker>(); }

float TestGame::FeetAboveGround() const {
    RayHit hit;
    bool below = RayCast(Position(), -Player().Up(), 100, hit, {.layers = 1});
    return below ? hit.distance - 1 : 100;
}

void TestGame::Frames(int count) {
    for (int i = 0; i < count; i++) {
        Frame::Run(1 / 60.0);
        AfterFirstScene();
    }
}

int TestGame::PadId() {
    if (!pad) pad = Input::AddGamepad("Test pad", "DualSense");
    return pad;
}
