#include "rules/tools/VaelToolFootprint.h"

#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"
#include <gtest/gtest.h>

namespace {

constexpr float Radius = 2000;

/// The footprint of a tool's head that turns by `turn` degrees on the spot, at the north pole. At first, the
/// head's right edge points to +x. Without a turn, the footprint's y axis points to +z.
VaelToolFootprint Stamp(float width, float depth, float turn = 0) {
    return VaelToolFootprint(Up, Up, Right, AxisTurn(Up, turn) * Right, width, depth, Radius);
}

/// The distance in metres from a point to a rectangle with rounded corners, whose middle is the origin;
/// negative inside.
float RoundedBox(Vec2 point, Vec2 size, float corner) {
    Vec2 gap = glm::abs(point) - size / 2.0f + corner;
    return Length(glm::max(gap, Vec2(0))) + std::min(std::max(gap.x, gap.y), 0.0f) - corner;
}

} // namespace

TEST(VaelToolFootprint, MeasuresTheDistanceToTheRoundedHead) {
    VaelToolFootprint stamp = Stamp(0.44f, 0.1f);
    // A forward stroke of one metre covers the same shape, only a metre deeper.
    VaelToolFootprint sweep(Normalize(Vec3(0, Radius, -0.5f)), Normalize(Vec3(0, Radius, 0.5f)), Right, Right,
                            0.44f, 0.1f, Radius);
    ASSERT_EQ(sweep.Hulls().size(), 1u);
    for (float x = -0.4f; x <= 0.4f; x += 0.03f) {
        for (float y = -0.7f; y <= 0.7f; y += 0.03f) {
            EXPECT_NEAR(stamp.SignedDistance({x, y}), RoundedBox({x, y}, {0.44f, 0.1f}, 0.012f), 1e-5f)
                << x << " " << y;
            EXPECT_NEAR(sweep.SignedDistance({x, y}), RoundedBox({x, y}, {0.44f, 1.1f}, 0.012f), 1e-3f)
                << x << " " << y;
        }
    }
}

TEST(VaelToolFootprint, TurnsInStepsOfTenDegrees) {
    const struct {
        float turn;
        size_t hulls;
    } cases[] = {{0, 1}, {10, 1}, {-10, 1}, {25, 3}, {180, 18}, {190, 17}};
    for (auto [turn, hulls] : cases) EXPECT_EQ(Stamp(1, 0.2f, turn).Hulls().size(), hulls) << turn;

    // A quarter turn sweeps two opposite quadrants, and not the others.
    VaelToolFootprint quarter = Stamp(2, 0.1f, 90);
    EXPECT_LT(quarter.SignedDistance(Vec2(0.69f, -0.69f)) * quarter.SignedDistance(Vec2(0.69f, 0.69f)), 0);
}

TEST(VaelToolFootprint, DrawsItsOutlineWhereTheDistanceIsZero) {
    VaelToolFootprint stamp = Stamp(0.44f, 0.1f);
    Vec2 before = VaelToolFootprint::BoundaryPoint(0.44f, 0.1f, 63, 16, before);
    float length = 0;
    for (int i = 0; i < 64; i++) {
        Vec2 outward, point = VaelToolFootprint::BoundaryPoint(0.44f, 0.1f, i, 16, outward);
        EXPECT_NEAR(stamp.SignedDistance(point), 0, 1e-6f) << i;
        EXPECT_NEAR(stamp.SignedDistance(point + outward * 0.01f), 0.01f, 1e-6f) << i;
        length += Distance(point, before);
        before = point;
    }
    EXPECT_NEAR(length, 2 * (0.44f + 0.1f) - 8 * 0.012f + 2 * Pi * 0.012f, 1e-3f);
}

TEST(VaelToolFootprint, StaysARectangleWhenTheSideIsUseless) {
    for (Vec3 side : {Vec3(0), Up * 3.0f}) {
        VaelToolFootprint stamp(Up, Up, side, side, 1, 1, Radius);
        EXPECT_NEAR(stamp.SignedDistance({0, 0}), -0.5f, 1e-5f);
        EXPECT_NEAR(Length(stamp.AxisX()), 1, 1e-6f);
    }
}

TEST(VaelToolFootprint, IsRoundForRoundBrushes) {
    auto at = [](float x) { return Normalize(Vec3(x, Radius, 0)); };
    VaelToolFootprint way = VaelToolFootprint::Round(at(-1), at(1), 0.5f, Radius);
    for (float angle = 0; angle < 3; angle += 0.4f) {
        Vec2 end(1 + 0.7f * std::sin(angle), 0.7f * std::cos(angle));
        EXPECT_NEAR(way.SignedDistance(Vec2(Dot(way.AxisX(), Right), Dot(way.AxisY(), Right)) * end.x +
                                       Vec2(Dot(way.AxisX(), Forward), Dot(way.AxisY(), Forward)) * end.y),
                    0.2f, 2e-3f);
    }
    EXPECT_NEAR(way.Reach(), 1.5f, 2e-3f);
}
