#include "TestGame.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/BoxCollider.h"

#include <gmock/gmock.h>

namespace {

/// How far the player got from a place, along a direction and aside of it.
struct Way {
    float ahead, aside;
};
Way WayFrom(const TestGame& game, DVec3 start, Vec3 direction, Vec3 up) {
    Vec3 moved(game.Position() - start);
    return {Dot(moved, direction), Dot(moved, Cross(up, direction))};
}

/// A block that stands on the ground in front of the player, and goes with the test.
struct Block {
    SceneObject& object = SceneObject::Create("block");
    Block(const TestGame& game, float ahead, float height, Vec3 size = {4, 0, 2}) {
        const VaelWalker& player = game.Player();
        Vec3 up = player.Up();
        size.y = 4;
        DVec3 top = game.Position() + DVec3(player.Heading() * (ahead + size.z / 2) + up * (height - 1));
        object.SetPose(top - DVec3(up * size.y / 2.0f), Look(player.Heading(), up));
        object.Add<BoxCollider>(Vec3(0), size);
    }
    ~Block() { object.DestroyNow(); }
};

} // namespace

TEST(VaelWalker, WalksWhereHeLooksWithKeysAndWithStick) {
    TestGame game;
    for (bool pad : {false, true}) {
        Vec3 heading = game.Player().Heading(), up = game.Player().Up();
        DVec3 start = game.Position();
        pad ? game.Pad({.leftStick = {0, 1}}) : game.Hold(Key::W);
        game.Seconds(2);
        Way way = WayFrom(game, start, heading, up);
        EXPECT_NEAR(way.ahead, 13, 0.4f) << "7 m/s after a short start";
        EXPECT_NEAR(way.aside, 0, 0.05f);
        EXPECT_NEAR(Length(game.Player().OwnVelocity()), 7, 0.1f);

        pad ? game.Pad({}) : game.LetGo(Key::W);
        game.Seconds(1);
        EXPECT_LT(Length(game.Player().OwnVelocity()), 0.01f);
        EXPECT_TRUE(game.Player().Grounded());
    }
}
