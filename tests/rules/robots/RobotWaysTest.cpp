#include "rules/robots/RobotWays.h"

#include <gtest/gtest.h>

namespace {

/// Whether a robot with a radius of 0.6 m would touch a wall that is half a metre thick, from x = −6 to 6 at
/// y = 0.
constexpr auto Wall = [](Vec2 at) { return std::abs(at.y) < 0.85f && std::abs(at.x) < 6.6f; };

} // namespace

TEST(RobotWays, LeadRoundWhatStandsThere) {
    RobotWays ways;
    EXPECT_EQ(ways.Find({0, 3}, {5, 4}, Wall), std::vector{Vec2(5, 4)}) << "straight where it can";

    auto way = ways.Find({2, -4}, {2, 4}, Wall);
    ASSERT_GE(way.size(), 2u);
    EXPECT_EQ(way.back(), Vec2(2, 4));
    Vec2 at(2, -4);
    float length = 0;
    for (Vec2 corner : way) {
        EXPECT_TRUE(RobotWays::Straight(at, corner, Wall));
        length += Distance(at, corner);
        at = corner;
    }
    EXPECT_LT(length, 14) << "round the nearer end";
}

TEST(RobotWays, EndAtTheNearestFreePlaceOrNowhere) {
    RobotWays ways;
    auto way = ways.Find({0, -4}, {0, -0.5f}, Wall);
    ASSERT_FALSE(way.empty());
    EXPECT_FALSE(Wall(way.back()));
    EXPECT_LT(Distance(way.back(), {0, -0.5f}), 1);

    auto ring = [](Vec2 at) { return std::abs(Length(at) - 8) < 1; };
    EXPECT_TRUE(ways.Find({0, 0}, {12, 0}, ring).empty());
}
