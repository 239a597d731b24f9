#include "TestGame.h"
#include "engine/graphics/Camera.h"
#include "play/capsules/stations/VaelCollectorDoor.h"
#include "play/culling/VaelCollectorInteriorGrade.h"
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

    bool WalkTo(float x, float z) {
        game.Hold(Key::W);
        bool there = game.Until(
            [&] {
                Vec3 way = Way({x, 1.5f, z});
                if (Length(way) < 0.5f) return true;
                game.Player().Face(Normalize(way), 0);
                return false;
            },
            30);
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

private:
    Vec3 Way(Vec3 local) const {
        return ProjectOnPlane(home.ToWorld(local) - Vec3(game.Position()), game.Player().Up());
    }
    TestGame& game;
    const WorldStations::Station& home;
};

} // namespace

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
