#include "play/tools/hand/SweepDirection.h"
#include "GameParts.h"
#include "engine/maths/Rotation.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"

#include <gtest/gtest.h>

namespace {

/// A player who looks ahead and down at flat ground, and sweeps there.
class Sweeper {
public:
    Sweeper() { eyes.SetRotation(Look({0, -1, 1})); }
    ~Sweeper() { Scenes::UnloadAll(); }

    void Sweep(Vec3 velocity, float seconds, int framesASecond = 60) {
        for (int i = 0; i < int(seconds * float(framesASecond)); i++) {
            aim += DVec3(velocity / float(framesASecond));
            direction.Follow(eyes, aim, Up, 1 / float(framesASecond));
        }
    }
    /// How many degrees to the right of straight ahead the tool's head points.
    float Heading() const { return SignedAngle(Forward, direction.Forward(), Up); }

    SceneObject& eyes = SceneObject::Create("eyes");
    SweepDirection direction;
    DVec3 aim{0, 0, 2};
};

} // namespace

TEST(SweepDirection, TurnsAfterTheWayOfTheAim) {
    Sweeper sweeper;
    sweeper.Sweep({0, 0, 0}, 0.5f);
    EXPECT_NEAR(sweeper.Heading(), 0, 0.1f);
    sweeper.Sweep({1, 0, 0}, 1);
    EXPECT_NEAR(sweeper.Heading(), 90, 1);
    sweeper.Sweep({-1, 0, 0}, 1); // back again: the tool doesn't turn, its other edge leads
    EXPECT_NEAR(sweeper.Heading(), 90, 1);
    sweeper.Sweep({1, 0, 1}, 1);
    EXPECT_NEAR(sweeper.Heading(), 45, 1);
}

TEST(SweepDirection, KeepsAHandleAtThePlayersSide) {
    Sweeper sweeper;
    sweeper.direction.handleAtRight = true;
    for (Vec3 way : {Vec3(1, 0, 0), Vec3(-1, 0, 0), Vec3(-1, 0, 0.5f), Vec3(1, 0, -0.5f), Vec3(0, 0, 1),
                     Vec3(0, 0, -1)}) {
        sweeper.Sweep(way, 1);
        Vec3 handle = Cross(Up, sweeper.direction.Forward());
        EXPECT_LT(handle.z, 0.6f) << way.x << " " << way.z;
        EXPECT_NEAR(std::abs(Dot(Normalize(way), sweeper.direction.Forward())), 1, 0.01f);
    }
}

TEST(SweepDirection, IsTheSameAtAnyFrameRate) {
    for (float speed : {0.1f, 3.0f}) {
        float headings[3];
        for (int i = 0; i < 3; i++) {
            Sweeper sweeper;
            constexpr int Rates[] = {30, 60, 240};
            sweeper.Sweep({speed, 0, 0}, 0.2f, Rates[i]);
            headings[i] = sweeper.Heading();
        }
        EXPECT_NEAR(headings[0], headings[1], 12) << speed;
        EXPECT_NEAR(headings[1], headings[2], 12) << speed;
    }
}

TEST(SweepDirection, ALockKeepsItsAngleToTheView) {
    Sweeper sweeper;
    sweeper.Sweep({1, 0, 1}, 1);
    sweeper.direction.ToggleLock(sweeper.eyes, Up);
    sweeper.eyes.SetRotation(Look({1, -1, 0}));
    sweeper.Sweep({-1, 0, 0}, 0.5f);
    EXPECT_NEAR(sweeper.Heading(), 90 + 45, 1);
}
