#include "TestGame.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Button.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Text.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "rules/building/StructureKinds.h"
#include "rules/regions/VaelRegions.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "screens/menus/VaelPauseMenu.h"
#include "screens/menus/VaelStudioIntro.h"
#include "screens/menus/settings/VaelSettingsScreen.h"
#include "screens/onboarding/VaelFirstShift.h"
#include "screens/onboarding/contract/VaelNewHire.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelLoc.h"
#include "ui/frontend/VaelSimpleDialog.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/conveyors/WorldBelts.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"
#include "world/save/VaelSaveSlots.h"
#include "world/tools/WorldInventories.h"
#include "world/vehicles/WorldVehicles.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {

/// Begins at the main menu, where the player uses only the keyboard.
class MenuJourneyTest : public testing::Test {
protected:
    MenuJourneyTest() {
        TestGame::StartFresh();
        Scenes::UnloadAll();
        files::Delete(VaelSaveSlots::Folder());
        VaelSaveSlots::SetActive(1);
        Input::Reset();
        VaelStudioIntro::Play(VaelSession::MenuScene);
        Until([] { return !VaelSession::Covered(); });
        Frames(30);
    }
    ~MenuJourneyTest() override {
        Scenes::UnloadAll();
        VaelLoc::Choose("");
        Application::Reset();
        ResetServices();
    }

    void Frames(int count) {
        for (int i = 0; i < count; i++) {
            Frame::Run(1 / 60.0);
            AfterFirstScene();
        }
    }
    void Tap(Key key) {
        Input::Tap(key);
        Frames(15);
    }
    /// Runs frames until something holds. The limit is in real seconds, since workers take no game time.
    template <class F> bool Until(F&& holds, double seconds = 60) {
        for (Stopwatch patience; !holds(); usleep(500)) {
            if (patience.Milliseconds() > 1000 * seconds) return false;
            Frames(1);
        }
        return true;
    }
    /// Chooses a line of the topmost menu by its text.
    void Choose(const char* english) {
        std::string_view words = VaelLoc::T(english);
        for (int i = 0; i < 8; i++) Tap(Key::Up);
        for (int i = 0; i < 10; i++) {
            SceneObject* selected = EventSystem::Selected();
            Text* text = selected ? selected->InChildren<Text>() : nullptr;
            if (text && text->GetText() == words) return Tap(Key::Enter);
            Tap(Key::Down);
        }
        FAIL() << "There is no " << words;
    }
    static VaelWalker& Player() { return *FindFirst<VaelWalker>(); }

    // The place for building. Other places are given in metres from it: to the right, up and ahead.
    MoonPlace site;
    static VaelDepotBuilder& Tool() { return *Player().Object().Get<VaelDepotBuilder>(); }
    void GoToSite() {
        VaelFirstShift::Skip(Player());
        Player().ReturnToStation();
        Player().Teleport(Player().Where().Offset({0, 3, 90}));
        Frames(240);
        site = Player().Where();
    }
    /// Sweeps until there is enough dust for a capsule, and packs it.
    void Sweep() {
        VaelWorld& world = *Player().world;
        Player().Teleport(site.Offset({40, 3, 0})); // a capsule would be in the way of building
        Frames(240);
        Player().Face(Player().Heading(), 40);
        Input::SetKey(Key::W, true);
        Input::SetMouseButton(MouseButton::Left, true);
        EXPECT_TRUE(Until([&] { return world.inventories.Kilograms(PlayerId::Host()) > 0.1; }));
        Input::SetKey(Key::W, false);
        Input::SetMouseButton(MouseButton::Left, false);
        Frames(60);
        Player().Face(-Player().Heading(), 10); // there may be a slope in front of the player
        Frames(3);
        Tap(Key::Q);
        Frames(60);
        EXPECT_EQ(world.capsules.Count(), 1);
    }
    void TakeBuildingTool() {
        VaelWorld& world = *Player().world;
        world.inventories.GiveTool(PlayerId::Host(), "building_tool");
        ASSERT_TRUE(world.inventories.TryAssignTool(PlayerId::Host(), "building_tool", 0));
        Player().Teleport(site.Offset({0, 1, 0}));
        Player().Face(site.ahead, 0);
        Frames(120);
        for (float x = -36; x <= 36; x += 3) {
            for (float z = -36; z <= 36; z += 3)
                world.sections.Commit(world.sections.Regions()->Find(Vec3(Normalize(site.Offset({x, 0, z})))),
                                      true);
        }
        Frames(60);
    }
    void Click() {
        Input::Click(MouseButton::Left);
        Frames(15);
    }
    void LookAt(Vec3 metres) {
        Player().LookAt(site.Offset(metres - Vec3(0, 1, 0)));
        Frames(20);
    }
    /// Boulders may be in the way: the player tries a little to the side until the piece fits between them.
    void Build(int kind, Vec3 metres) {
        ASSERT_TRUE(Tool().Place(kind));
        int before = Player().world->structures.Count();
        std::string why;
        for (int i = 0; i < 12 && Player().world->structures.Count() == before; i++) {
            LookAt(AxisTurn(Up, float(i) * 8) * metres);
            why = Tool().Hint();
            Click();
        }
        ASSERT_EQ(Player().world->structures.Count(), before + 1) << why;
    }
    bool Playing() { return VaelSession::InGame() && !VaelSession::Covered(); }
    template <class T> static T* Top() { return dynamic_cast<T*>(Screen::Topmost()); }
};

TEST_F(MenuJourneyTest, AnEveningFromTheFirstPressToTheLast) {
    Choose("SETTINGS");
    Top<VaelSettingsScreen>()->ShowTab(VaelSettingsScreen::Tab::Language);
    Frames(2);
    for (Text* text : Screen::Topmost()->Object().AllInChildren<Text>(false)) {
        if (text->GetText() == "Deutsch") text->Object().InParents<Button>()->Select();
    }
    Tap(Key::Enter);
    EXPECT_EQ(VaelLoc::Code(), "german");
    Tap(Key::Escape);
    EXPECT_FALSE(Top<VaelSettingsScreen>());

    VaelNewHire::Skip(VaelSaveSlots::Active());
    Choose("START GAME");
    Tap(Key::Enter);
    ASSERT_TRUE(Until([&] { return Playing(); }));
    Frames(2);
    ASSERT_TRUE(Player().Grounded());
    EXPECT_FALSE(Screen::TakesAll());

    Tap(Key::Escape);
    ASSERT_TRUE(Top<VaelPauseMenu>());
    EXPECT_TRUE(Screen::TakesAll());
    Tap(Key::Escape);
    EXPECT_FALSE(Screen::Topmost());
    EXPECT_FALSE(Screen::TakesHands()) << "the same press has no other effect";

    // The player sweeps, earns something, builds, buys a vehicle, walks away, and saves.
    GoToSite();
    Sweep();
    VaelWorld* world = Player().world;
    world->money.GrantPurchasedMoney(PlayerId::Host(), 1000);
    ASSERT_NO_FATAL_FAILURE(TakeBuildingTool());
    ASSERT_NO_FATAL_FAILURE(Build(structure::Foundation, {0, 0, 10}));
    ASSERT_NO_FATAL_FAILURE(Build(structure::Garage, {0, 0, -16}));
    Tap(Key::Escape);
    Tap(Key::B);
    LookAt({-8, 0, 2});
    Click();
    LookAt({-8, 0, 8});
    Click();
    ASSERT_EQ(world->belts.Count(), 1) << Tool().Hint();
    Tap(Key::Escape);
    StructureId garage = world->structures.All()[1].id;
    ASSERT_TRUE(world->vehicles.TryBuyVehicle(PlayerId::Host(), garage, VaelPrototypeCatalog::PushSweeper));
    Decimal balance = world->money.Balance();
    Input::SetKey(Key::W, true);
    Frames(200);
    Input::SetKey(Key::W, false);
    Frames(60);
    DVec3 place = Player().Object().ExactPosition();
    Tap(Key::Escape);
    Choose("SAVE GAME");
    auto* menu = Top<VaelPauseMenu>();
    EXPECT_TRUE(Until([&] { return !menu->Saving(); }));
    Frames(20);

    // The player changes their mind once, and then leaves.
    Choose("MAIN MENU");
    ASSERT_TRUE(Top<VaelSimpleDialog>());
    Tap(Key::Escape);
    ASSERT_TRUE(Top<VaelPauseMenu>());
    Choose("MAIN MENU");
    Tap(Key::Right);
    Tap(Key::Enter);
    ASSERT_TRUE(Until([&] { return VaelSession::InMenu() && !VaelSession::Covered(); }));
    Frames(30);
    EXPECT_FALSE(FindFirst<VaelWorld>());

    // Continues in the slot that the player used last.
    Tap(Key::Enter);
    Tap(Key::Enter);
    ASSERT_TRUE(Until([&] { return Playing(); }));
    Frames(60);
    world = Player().world;
    EXPECT_EQ(world->money.Balance(), balance);
    EXPECT_EQ(world->capsules.Count(), 1);
    EXPECT_EQ(world->structures.Count(), 2);
    EXPECT_EQ(world->belts.Count(), 1);
    EXPECT_TRUE(world->vehicles.Find(
        StorageId::Vehicle(garage, VaelPrototypeCatalog::PushSweeper, PlayerId::Host())));
    EXPECT_LT(Distance(Player().Object().ExactPosition(), place), 1);

    // Closing the window saves the world, then ends the game.
    Application::Quit();
    EXPECT_TRUE(Until([] { return Application::Quitting(); }));
}

} // namespace
