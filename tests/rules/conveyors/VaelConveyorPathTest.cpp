#include "rules/conveyors/VaelConveyorPath.h"
#include "engine/maths/Scalar.h"

#include <gtest/gtest.h>

namespace {

constexpr Vec3 Home{0, 2000, 0};

VaelConveyorPath Course(Vec3 end, Vec3 endDirection, Vec3 startUp = {}, Vec3 endUp = {}) {
    return {Home, Forward, Home + end, endDirection, {}, startUp, endUp};
}

} // namespace

TEST(VaelConveyorPath, StraightBeltMovesEvenly) {
    VaelConveyorPath belt = Course({0, 0, 6}, Forward);
    EXPECT_NEAR(belt.Length(), 6, 1e-3);
    for (float metres : {-1.0f, 0.0f, 1.5f, 4.0f, 6.0f, 9.0f})
        EXPECT_NEAR(belt.Point(metres).z, Clamp(metres, 0.0f, 6.0f), 2e-3) << metres;
    EXPECT_GT(belt.QuickShape().tightest, 1000);
}

TEST(VaelConveyorPath, QuarterTurnFollowsItsCircle) {
    VaelConveyorPath belt = Course({5, 0, 5}, Right);
    EXPECT_NEAR(belt.Length(), 2.5f * Pi, 0.01);
    EXPECT_NEAR(belt.Shape().tightest, 5, 0.2);
    EXPECT_NEAR(belt.QuickShape().tightest, 5, 0.2);
    for (float share : {0.2f, 0.5f, 0.8f}) {
        auto pose = belt.Frame(belt.Length() * share);
        EXPECT_NEAR(Distance(pose.position, Home + Vec3(5, 0, 0)), 5, 0.01);
        EXPECT_GT(Dot(pose.up, Up), 0.999f);
        EXPECT_GT(Dot(Cross(pose.up, pose.forward), pose.right), 0.999f);
        EXPECT_NEAR(belt.Nearest(pose.position + pose.right), belt.Length() * share, 0.02);
    }
}

TEST(VaelConveyorPath, SlopesAndRolls) {
    Vec3 slope = Normalize(Vec3(0, 1, 1));
    EXPECT_NEAR(VaelConveyorPath(Home, slope, Home + Vec3(0, 6, 6), slope, {}).Shape().steepest, 45, 0.3);

    Vec3 tilted = Normalize(Vec3(0.5f, 1, 0));
    VaelConveyorPath rolled = Course({0, 0, 6}, Forward, {}, tilted);
    EXPECT_EQ(rolled.StartRoll(), 0);
    EXPECT_GT(Dot(rolled.Frame(6).up, tilted), 0.999f);
    EXPECT_GT(Dot(rolled.Frame(0).up, Up), 0.999f);
    EXPECT_EQ(Course({0, 0, 6}, Forward, {}, Vec3(0.005f, 1, 0)).EndRoll(), 0); // too small to be intended
}

TEST(VaelConveyorPath, EndsAtOnePlaceStillHaveADirection) {
    VaelConveyorPath belt = Course({}, Forward);
    EXPECT_GT(Dot(belt.Frame(0).forward, Forward), 0.99f);
    EXPECT_TRUE(IsFinite(belt.Frame(1).position));
}
