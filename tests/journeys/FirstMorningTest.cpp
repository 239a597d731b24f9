#include "TestGame.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Element.h"
#include "play/capsules/stations/VaelCollectorDoor.h"
#include "play/culling/VaelCollectorInteriorGrade.h"
#include "play/player/prompts/Prompts.h"
#include "screens/economy/VaelSupplyWallScreen.h"
#include "screens/onboarding/VaelFirstShift.h"
#include "screens/onboarding/manual/VaelHowToPlay.h"
#include "world/capsules/WorldStations.h"
#include "world/capsules/WorldTrays.h"
#include "world/economy/WorldMoney.h"
#include "world/save/VaelSaveSlots.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>

namespace {

/// Walks through the collector by keys alone, to places in the building's own space.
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
        Vec3 eye(game.Player().viewCamera->Object().ExactPosition()), at = home.ToWorld(local),
                                                                      up = game.Player().Up();
        Vec3 level = ProjectOnPlane(at - eye, up);
        game.Player().Face(Normalize(level), -std::atan2(Dot(at - eye, up), Length(level)) * 57.29578f);
        game.Frames(3);
    }

    /// Walks away from the building and swings his brush before his feet.
    bool Sweep(const std::function<bool()>& done) {
        Vec3 away = Normalize(ProjectOnPlane(home.rotation * Forward, game.Player().Up()));
        game.Hold(Key::W), Input::SetMouseButton(MouseButton::Left, true);
        double began = Time::Now();
        bool full = game.Until(
            [&] {
                float swing = 50 * float(std::sin((Time::Now() - began) * 5));
                game.Player().Face(AxisTurn(game.Player().Up(), swing) * away, 32);
                return done();
            },
            60);
        game.LetGo(Key::W), Input::SetMouseButton(MouseButton::Left, false);
        return full;
    }

    /// Points at something on the open screen.
    void Point(const char* name) {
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
    TestGame& game;
    const WorldStations::Station& home;
};

} // namespace

// Somebody who has never seen the game does what it shows him, key by key: the manual, the toothbrush, dust,
// money, and a better brush.
TEST(FirstMorning, ANewHireSellsDustAndBuysABetterBrush) {
    TestGame game;
    Scenes::UnloadAll();
    VaelSaveSlots::Delete(VaelSaveSlots::Active());
    Scenes::LoadNow("VaelPrototype");
    ASSERT_TRUE(game.Await([&] { return game.World().ground.Ready(); }));
    game.Land();
    game.Seconds(1);
    Visitor player(game);
    VaelWorld& world = game.World();
    double began = Time::Now();
    auto minutes = [&] { return (Time::Now() - began) / 60; };

    // "Read the Field Manual"
    DVec3 bunk = game.Position();
    game.Hold(Key::W, 1);
    EXPECT_LT(Distance(game.Position(), bunk), 0.1) << "he stays until he has looked into it";
    game.Press(Key::H);
    auto& manual = *game.Player().Object().Get<VaelHowToPlay>();
    ASSERT_TRUE(manual.IsOpen());
    for (int page = 0; page < 10; page++) game.Press(Key::D), game.Seconds(4);
    EXPECT_EQ(manual.Spread(), 10) << "he has read all of it";
    game.Press(Key::H);
    game.Seconds(0.5);
    ASSERT_FALSE(Screen::Topmost());

    // "Get your toothbrush from the supply wall": nobody leaves without it.
    Ref<VaelFirstShift> lessons = game.Player().Object().Get<VaelFirstShift>();
    ASSERT_TRUE(lessons && lessons->Now() == VaelFirstShift::Step::Toothbrush);
    ASSERT_TRUE(player.WalkTo(0, 9));
    EXPECT_FALSE(player.WalkTo(0, 24, 4));
    EXPECT_GT(VaelCollectorInteriorGrade::Inside(game.Position()), 0);
    auto goToWall = [&] {
        EXPECT_TRUE(player.WalkTo(-3, 0) && player.WalkTo(0, -2.5f) && player.WalkTo(4.2f, -9.7f));
        player.LookAt({6.7f, 1.7f, -9.7f});
        EXPECT_TRUE(player.Offered("Supply wall: tools and gear"));
        game.Press(Key::E);
        game.Seconds(1);
    };
    goToWall();
    auto* shop = dynamic_cast<VaelSupplyWallScreen*>(Screen::Topmost());
    ASSERT_TRUE(shop);
    EXPECT_TRUE(shop->LessonActive());
    player.Point("Tool toothbrush");
    Input::SetMouseButton(MouseButton::Left, true), game.Frames(2);
    player.Point("Belt slot 1");
    Input::SetMouseButton(MouseButton::Left, false), game.Frames(2);
    EXPECT_EQ(world.inventories.LoadoutToolId("local", 0), "toothbrush");
    game.Press(Key::Escape);
    ASSERT_FALSE(Screen::Topmost());
    game.Seconds(3);
    EXPECT_FALSE(lessons) << "he knows what he needs";

    ASSERT_TRUE(player.WalkTo(4.5f, -8) && player.WalkTo(0, -2.5f) && player.WalkTo(3, 0));

    // Sweep, fill up, sell, until the next brush can be paid.
    double firstSale = 0;
    float swept = 1; // metres beside the door
    while (world.money.Balance() < 5 && minutes() < 10) {
        ASSERT_TRUE(player.WalkTo(0, 9) && player.WalkTo(0, 24) && player.WalkTo(swept, 28))
            << "the door lets him out";
        EXPECT_TRUE(player.Sweep([&] { return world.inventories.Full("local"); }));
        swept += swept < 0 ? -6.0f : 6.0f, swept = -swept;
        ASSERT_TRUE(player.WalkTo(0, 24) && player.WalkTo(0, 9) && player.WalkTo(13.2f, 5.9f));
        player.LookAt({14.9f, 1.9f, 5.1f});
        game.Hold(Key::E, 1.2);
        player.LookAt({14.63f, 1.56f, 4.889f});
        game.Press(Key::E);
        game.Seconds(3);
        if (!firstSale && world.money.Balance() > 0) firstSale = minutes();
    }
    EXPECT_LT(firstSale, 3);
    ASSERT_GE(world.money.Balance(), 5);
    goToWall();
    player.Point("Tool nailbrush");
    game.Click();
    game.Press(Key::Enter);
    EXPECT_TRUE(world.inventories.OwnsTool("local", "nailbrush"));
    EXPECT_LT(minutes(), 10);
}

// A newcomer wakes beside his bunk, walks out, and later sells what he has swept.
TEST(FirstMorning, LeadsFromTheBunkThroughTheDoorAndBackToTheKiosk) {
    TestGame game;
    Scenes::UnloadAll();
    VaelSaveSlots::Delete(VaelSaveSlots::Active()); // nobody was here before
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
    player.LookAt({14.9f, 1.9f, 5.1f}); // beside the button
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
