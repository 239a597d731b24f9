#include "rules/robots/RobotLanes.h"
#include "engine/maths/Scalar.h"

#include <gtest/gtest.h>

namespace {

/// A hex that measures 25 m from corner to corner, with flat sides towards ±y.
std::vector<Vec2> Hex() {
    std::vector<Vec2> corners;
    for (int i = 0; i < 6; i++)
        corners.push_back(Vec2(std::cos(float(i) * Pi / 3), std::sin(float(i) * Pi / 3)) * 12.5f);
    return corners;
}

struct Plan {
    std::vector<Vec2> hex = Hex();
    RobotLanes::Wish wish{.outline = hex, .axis = {1, 0}, .robot = {-20, -20}};
    int rows = 0;
    template <class D, class B> std::vector<RobotLane> Make(D dusty, B blocked) {
        return RobotLanes::Plan(wish, dusty, blocked, rows);
    }
};
constexpr auto Everywhere = [](Vec2) { return true; };
constexpr auto Nowhere = [](Vec2) { return false; };

} // namespace

TEST(RobotLanes, RowsCoverTheWholeHexToAndFro) {
    Plan plan;
    auto lanes = plan.Make(Everywhere, Nowhere);
    ASSERT_EQ(int(lanes.size()), plan.rows);
    for (size_t i = 0; i < lanes.size(); i++) {
        EXPECT_EQ(lanes[i].to.x > lanes[i].from.x, i % 2 == 0) << "it turns round after each row";
        if (i > 0) {
            EXPECT_LE(lanes[i].from.y - lanes[i - 1].from.y, 0.976f);
        }
    }
    // No spot of the hex is farther from a lane than half the width that the robot cleans.
    for (Vec2 at : {Vec2(0), Vec2(5, 10.7f), Vec2(-5, -10.7f), Vec2(12, 0.3f)}) {
        EXPECT_TRUE(std::ranges::any_of(lanes,
                                        [&](const RobotLane& lane) {
                                            return std::abs(lane.from.y - at.y) <= 0.65f &&
                                                   std::abs(at.x) <= std::abs(lane.to.x);
                                        }))
            << at.x << " " << at.y;
    }
    plan.wish.robot = {20, 20};
    auto other = plan.Make(Everywhere, Nowhere);
    EXPECT_GT(other.front().from.y, 0) << "it begins at the side that is nearest";
    EXPECT_LT(other.front().to.x, other.front().from.x);
}

TEST(RobotLanes, ARowPausesWhereItIsCleanOrSomethingStands) {
    Plan plan;
    auto gap = [&](float metres) {
        return plan.Make([&](Vec2 at) { return std::abs(at.x) > metres / 2; }, Nowhere).size();
    };
    EXPECT_EQ(gap(2), size_t(plan.rows));
    EXPECT_GT(gap(4), size_t(plan.rows)) << "nobody drives 4 m over clean ground with turning brushes";

    auto pole = [](Vec2 at) { return Length(at) < 0.5f; };
    for (const RobotLane& lane : plan.Make(Everywhere, pole)) {
        float low = std::min(lane.from.x, lane.to.x), high = std::max(lane.from.x, lane.to.x);
        bool passes = std::abs(lane.from.y) < 0.5f && low < 0.65f && high > -0.65f;
        EXPECT_FALSE(passes) << "row " << lane.row;
    }
    EXPECT_TRUE(plan.Make(Nowhere, Nowhere).empty());
}
