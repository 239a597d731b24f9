#include "TestGame.h"
#include "engine/ui/Element.h"
#include "play/capsules/stations/VaelCollectorDoor.h"
#include "play/culling/VaelCollectorInteriorGrade.h"
#include "play/player/prompts/Prompts.h"
#include "play/sky/VaelSolarSystem.h"
#include "screens/economy/VaelSupplyWallScreen.h"
#include "screens/onboarding/VaelFirstShift.h"
#include "screens/onboarding/manual/VaelHowToPlay.h"
#include "world/capsules/WorldStations.h"
#include "world/capsules/WorldTrays.h"
#include "world/dust/masks/WorldDust.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldUpgrades.h"
#include "world/save/VaelSaveSlots.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>
#include <optional>

namespace {

/// A player who walks, sweeps and shops with keys and mouse. Places are in the collector's own coordinates.
class Visitor {
public:
    explicit Visitor(TestGame& game) : game(game), home(game.World().stations.All()[0]) {}

    bool WalkTo(float x, float z, double patience = 30, float pitch = 0) {
        game.Hold(Key::W);
        bool there = game.Until(
            [&] {
                Vec3 way = Way({x, 1.5f, z});
                if (Length(way) < 0.5f) return true;
                game.Player().Face(Normalize(way), pitch);
                return false;
            },
            patience);
        game.LetGo(Key::W);
        return there;
    }

    void LookAt(Vec3 local) {
        game.Player().LookAt(DVec3(home.ToWorld(local)));
        game.Frames(3);
    }

    /// Runs to where the player sees the most dust and sweeps in front of their feet, until their container
    /// is full.
    bool Sweep() {
        game.Hold(Key::W);
        Input::SetMouseButton(MouseButton::Left, true);
        double began = Time::Now(), nextLook = 0;
        Vec3 ahead = game.Player().Heading();
        bool full = game.Until(
            [&] {
                if (Time::Now() >= nextLook) {
                    nextLook = Time::Now() + 0.4;
                    ahead = MostDust(ahead);
                }
                float swing = 50 * float(std::sin((Time::Now() - began) * 5));
                game.Player().Face(AxisTurn(game.Player().Up(), swing) * ahead, 32);
                return game.World().inventories.Full("local");
            },
            120);
        game.LetGo(Key::W);
        Input::SetMouseButton(MouseButton::Left, false);
        return full;
    }

    /// Pours the player's dust into the station's tray, and sells it with a second press of the same key. For
    /// that, the player needn't look at the kiosk's button.
    void Sell() {
        EXPECT_TRUE(WalkTo(0, 24) && WalkTo(0, 9) && WalkTo(13.2f, 5.9f));
        LookAt({14.9f, 1.9f, 5.1f});
        game.Hold(Key::E, 1.2);
        game.Press(Key::E);
        game.Seconds(3);
    }

    void GoToWall() {
        EXPECT_TRUE(WalkTo(-3, 0) && WalkTo(0, -2.5f) && WalkTo(4.2f, -9.7f));
        LookAt({6.7f, 1.7f, -9.7f});
        EXPECT_TRUE(Offered("Supply wall: tools and gear"));
        game.Press(Key::E);
        game.Seconds(1);
    }
    bool LeaveWall() { return WalkTo(4.5f, -8) && WalkTo(0, -2.5f) && WalkTo(3, 0); }

    /// Buys a tool at the wall, and takes it in place of the player's old one.
    void Buy(const std::string& tool) {
        GoToWall();
        Point("Tool " + tool);
        game.Click();
        game.Press(Key::Enter);
        EXPECT_TRUE(game.World().inventories.OwnsTool("local", tool));
        game.Press(Key::Enter);
        EXPECT_EQ(game.World().inventories.HeldContainerId("local"), tool);
        game.Press(Key::Escape);
        EXPECT_TRUE(LeaveWall());
    }

    /// Points at something on the open screen.
    void Point(const std::string& name) {
        auto* place = FindObject(name)->Get<Element>();
        Input::MoveMouse(place->ToScreen(place->Rect().Centre()), Vec2(3));
        game.Frames(2);
    }

    bool Offered(std::string_view title) const {
        return std::ranges::any_of(game.Player().Object().Get<Prompts>()->Cards(),
                                   [&](const Prompts::Card& card) { return card.title == title; });
    }

private:
    Vec3 Way(Vec3 local) const {
        return ProjectOnPlane(home.ToWorld(local) - Vec3(game.Position()), game.Player().Up());
    }

    /// Returns the direction in which the most dust is in sight. Only dust in front of the station counts,
    /// and the player doesn't turn for a small difference.
    Vec3 MostDust(Vec3 ahead) const {
        Vec3 best = ahead, up = game.Player().Up();
        float most = -1;
        for (int degrees = -165; degrees <= 180; degrees += 15) {
            Vec3 way = AxisTurn(up, float(degrees)) * ahead;
            float dust = -0.01f * std::abs(float(degrees)) / 180;
            for (float metres = 1; metres <= 8; metres++) {
                Vec3 point = Vec3(game.Position()) + way * metres;
                if (home.ToLocal(point).z > 27) dust += game.World().dust.VisibleHeight(point) / metres;
            }
            if (dust > most) {
                most = dust;
                best = way;
            }
        }
        return best;
    }

    TestGame& game;
    const WorldStations::Station& home;
};

/// A new player, who does what the game tells them to, key by key.
struct NewHire : TestGame {
    VaelWorld* world;
    std::optional<Visitor> player;
    double began = 0;

    NewHire() {
        Scenes::UnloadAll();
        VaelSaveSlots::Delete(VaelSaveSlots::Active());
        Scenes::LoadNow("VaelPrototype");
        EXPECT_TRUE(Await([&] { return World().ground.Ready(); }));
        Land();
        Seconds(1);
        world = &World();
        player.emplace(*this);
        began = Time::Now();
    }
    double Minutes() const { return (Time::Now() - began) / 60; }

    /// Goes through the first two lessons: "Read the Field Manual" and "Get your toothbrush from the supply
    /// wall".
    void FirstShift() {
        DVec3 bunk = Position();
        Hold(Key::W, 1);
        EXPECT_LT(Distance(Position(), bunk), 0.1) << "he stays until he has looked into it";
        Press(Key::H);
        auto& manual = *Player().Object().Get<VaelHowToPlay>();
        ASSERT_TRUE(manual.IsOpen());
        for (int page = 0; page < 10; page++) {
            Press(Key::D);
            Seconds(4);
        }
        EXPECT_EQ(manual.Spread(), 10) << "he has read all of it";
        Press(Key::H);
        Seconds(0.5);
        ASSERT_FALSE(Screen::Topmost());

        // The door stays closed for a player without a toothbrush.
        Ref<VaelFirstShift> lessons = Player().Object().Get<VaelFirstShift>();
        ASSERT_TRUE(lessons && lessons->Now() == VaelFirstShift::Step::Toothbrush);
        ASSERT_TRUE(player->WalkTo(0, 9));
        EXPECT_FALSE(player->WalkTo(0, 24, 4));
        EXPECT_GT(VaelCollectorInteriorGrade::Inside(Position()), 0);
        player->GoToWall();
        auto* shop = dynamic_cast<VaelSupplyWallScreen*>(Screen::Topmost());
        ASSERT_TRUE(shop);
        EXPECT_TRUE(shop->LessonActive());
        player->Point("Tool toothbrush");
        Input::SetMouseButton(MouseButton::Left, true);
        Frames(2);
        player->Point("Belt slot 1");
        Input::SetMouseButton(MouseButton::Left, false);
        Frames(2);
        EXPECT_EQ(world->inventories.LoadoutToolId("local", 0), "toothbrush");
        Press(Key::Escape);
        ASSERT_FALSE(Screen::Topmost());
        Seconds(3);
        EXPECT_FALSE(lessons) << "he knows what he needs";
        ASSERT_TRUE(player->LeaveWall());
    }

    /// Sweeps, fills up and sells until the player can pay for a tool, and buys it.
    void EarnAndBuy(const std::string& tool, double latest) {
        Decimal price = *world->upgrades.ToolPrice("local", tool);
        while (world->money.Balance() < price && Minutes() < latest) {
            ASSERT_TRUE(player->WalkTo(0, 9) && player->WalkTo(0, 24) && player->WalkTo(0, 28))
                << "the door lets him out";
            EXPECT_TRUE(player->Sweep());
            player->Sell();
            if (!firstSale && world->money.Balance() > 0) firstSale = Minutes();
        }
        ASSERT_GE(world->money.Balance(), price);
        player->Buy(tool);
        std::printf("%s after %.1f minutes\n", tool.c_str(), Minutes());
        EXPECT_LT(Minutes(), latest);
    }
    double firstSale = 0;
};

} // namespace

TEST(FirstMorning, ANewHireSellsDustAndBuysABetterBrush) {
    NewHire hire;
    ASSERT_NO_FATAL_FAILURE(hire.FirstShift());
    hire.EarnAndBuy("nailbrush", 10);
    EXPECT_LT(hire.firstSale, 3);
}

// Takes a minute, so it is only run by hand:
// test-journeys --gtest_also_run_disabled_tests --gtest_filter='FirstMorning*Broom*'
TEST(FirstMorning, DISABLED_ANewHireHoldsTheHouseholdBroomWithin25Minutes) {
    NewHire hire;
    ASSERT_NO_FATAL_FAILURE(hire.FirstShift());
    for (const char* tool : {"nailbrush", "hand_brush", "household_broom"}) hire.EarnAndBuy(tool, 25);
}

// A newcomer wakes beside their bunk, walks out, and later sells dust at the kiosk.
TEST(FirstMorning, LeadsFromTheBunkThroughTheDoorAndBackToTheKiosk) {
    TestGame game;
    Scenes::UnloadAll();
    VaelSaveSlots::Delete(VaelSaveSlots::Active()); // so that the player is new here
    game.Restart(true);
    Visitor player(game);
    ASSERT_GT(VaelCollectorInteriorGrade::Inside(game.Position()), 0.5f);
    EXPECT_NEAR(game.FeetAboveGround(), 0, 0.05f) << "on the hall's floor";

    auto& door = *FindFirst<VaelCollectorDoor>();
    EXPECT_EQ(door.OpenAmount(), 0);
    ASSERT_TRUE(player.WalkTo(0, 9));
    ASSERT_TRUE(player.WalkTo(0, 24)) << "the door opens for him";
    EXPECT_EQ(VaelCollectorInteriorGrade::Inside(game.Position()), 0);
    game.Seconds(2.5);
    EXPECT_EQ(door.OpenAmount(), 0);
    ASSERT_TRUE(player.WalkTo(0, 8)) << "and lets him in again";
    ASSERT_TRUE(player.WalkTo(-3, 0) && player.WalkTo(0, -2.5f) && player.WalkTo(4.5f, -9.7f))
        << "through the workshop's door to the tools";

    ASSERT_TRUE(player.WalkTo(4.5f, -8) && player.WalkTo(0, -2.5f) && player.WalkTo(3, 0));
    VaelWorld& world = game.World();
    world.inventories.ChangeContainer("local", world.inventories.LoadedContainerId("local"), 0.8);
    ASSERT_TRUE(player.WalkTo(13.2f, 5.9f));
    player.LookAt({14.9f, 1.9f, 5.1f}); // looks beside the button
    game.Hold(Key::E, 1.2);
    EXPECT_EQ(world.inventories.Kilograms("local"), 0);
    EXPECT_NEAR(world.trays.Kilograms(0), 0.8, 1e-6);
    Decimal before = world.money.Balance();
    player.LookAt({14.63f, 1.56f, 4.889f});
    game.Press(Key::E);
    game.Seconds(3);
    EXPECT_EQ(world.trays.Kilograms(0), 0);
    EXPECT_GT(world.money.Balance(), before);
}

// Until its first sunset, a new world keeps its own time of day. Later it follows the clock that all players
// share.
TEST(FirstMorning, WhoLeavesANewWorldByDayComesBackByDay) {
    NewHire hire;
    float left = FindFirst<VaelSolarSystem>()->LunarTime();
    auto comeBack = [&](float clock) {
        FindFirst<VaelSolarSystem>()->SetLunarTime(clock);
        Scenes::LoadNow("VaelPrototype");
        ASSERT_TRUE(hire.Await([&] { return hire.World().ground.Ready(); }));
        hire.Land();
        ASSERT_FALSE(hire.Player().newHire);
    };
    comeBack(left + 0.3f);
    EXPECT_NEAR(FindFirst<VaelSolarSystem>()->LunarTime(), left, 0.01f);
    hire.World().progress.RaisePlaySeconds(27 * 60); // after 27 minutes of play, the sun has set
    comeBack(0.8f);
    EXPECT_NEAR(FindFirst<VaelSolarSystem>()->LunarTime(), 0.8f, 0.01f);
}

// The lesson about the toothbrush starts again for players who left their only tool on the wall, even if they
// are outside.
TEST(FirstMorning, WhoComesBackOutsideWithAnEmptyBeltGetsInToTheirTool) {
    TestGame game(true);
    ASSERT_TRUE(game.World().inventories.TryClearEquipmentSlot("local", 0));
    Scenes::LoadNow("VaelPrototype");
    ASSERT_TRUE(game.Await([&] { return game.World().ground.Ready(); }));
    game.Land();
    game.Seconds(1);
    auto* lessons = game.Player().Object().Get<VaelFirstShift>();
    ASSERT_TRUE(lessons && lessons->Now() == VaelFirstShift::Step::Toothbrush);
    ASSERT_EQ(VaelCollectorInteriorGrade::Inside(game.Position()), 0);

    Visitor player(game);
    ASSERT_TRUE(player.WalkTo(0, 24) && player.WalkTo(0, 6));
    EXPECT_FALSE(player.WalkTo(0, 24, 4)) << "the door closes behind them";
    VaelFirstShift::Skip(game.Player());
}
