#include "TestGame.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Cursor.h"
#include "play/culling/VaelCollectorInteriorGrade.h"
#include "play/onboarding/VaelEnding.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/sky/VaelSolarSystem.h"
#include "rules/regions/VaelRegions.h"
#include "screens/menus/VaelPauseMenu.h"
#include "services/session/VaelSession.h"
#include "world/capsules/WorldStations.h"
#include "world/dust/sections/WorldSections.h"
#include "world/save/VaelSaveSlots.h"

#include <gtest/gtest.h>

TEST(Ending, TheLastSectionEndsTheGameAndLaterNightsHaveNoEarth) {
    TestGame game(true);
    WorldSections& sections = game.World().sections;
    int last = sections.Regions()->Find(Normalize(Vec3(0.02f, 1, 0.012f)));
    ASSERT_TRUE(sections.IsOpen(last));
    sections.FinishAllBut(last);
    game.Seconds(120);
    EXPECT_FALSE(VaelEnding::Playing());

    // A robot finishes the last section while the player is away, with a screen open.
    auto& shopping = game.Player().Object().GetOrAdd<TestScreen>();
    shopping.Open();
    game.Frames(5);
    auto camera = [] { return Camera::Main()->Object().ExactPosition(); };
    DVec3 eyes = camera();
    sections.Commit(last, false);
    game.Seconds(1);
    EXPECT_FALSE(VaelEnding::Playing());
    game.Press(Key::LeftShift);
    ASSERT_TRUE(game.Until([] { return VaelEnding::Playing(); }, 0.6));
    EXPECT_FALSE(shopping.IsOpen());
    game.Frames(1);
    EXPECT_LT(Distance(camera(), eyes), 0.1); // the film begins at the player's eyes
    EXPECT_TRUE(VaelPlayerStats::DisplayHidden());

    // A player who leaves during the film sees it when they come back. The camera begins above the hall's
    // roof.
    game.Restart();
    DVec3 hall(game.World().stations.All()[0].ToWorld({0, 2, 3}));
    game.Player().Teleport(hall);
    ASSERT_TRUE(game.Until([] { return VaelEnding::Playing(); }, 5));
    game.Frames(2);
    EXPECT_EQ(VaelCollectorInteriorGrade::Inside(camera()), 0);
    EXPECT_LT(Distance(camera(), hall), 20);

    // The film can't be skipped.
    game.Seconds(5);
    game.Press(Key::Escape);
    GamepadState menu;
    menu.Press(PadButton::Start);
    game.Pad(menu);
    game.Frames(5);
    EXPECT_FALSE(VaelPauseMenu::AnyOpen());
    EXPECT_TRUE(VaelEnding::Playing());
    EXPECT_FALSE(Cursor::Mode().visible);
    EXPECT_EQ(VaelEnding::Hush(), 1);
    EXPECT_GT(Distance(camera(), eyes), 10'000);
    EXPECT_EQ(VaelSolarSystem::EarthGone(), 0);
    game.Seconds(17);
    EXPECT_EQ(VaelSolarSystem::EarthGone(), 1);
    ASSERT_TRUE(game.Await([] { return VaelSession::InMenu(); }));
    EXPECT_EQ(VaelSession::TakeMessage().text, "");
    EXPECT_FALSE(VaelEnding::Playing());
    EXPECT_EQ(VaelSolarSystem::EarthGone(), 0); // the menu still has an Earth

    game.Restart();
    game.Seconds(2);
    EXPECT_TRUE(VaelEnding::Finished(game.World()));
    EXPECT_EQ(VaelSolarSystem::EarthGone(), 1);
    EXPECT_FALSE(VaelEnding::Playing());
    Scenes::UnloadAll();
    VaelSaveSlots::Delete(VaelSaveSlots::Active()); // other tests need dust
}
