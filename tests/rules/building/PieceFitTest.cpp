#include "rules/building/PieceFit.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"

#include <gtest/gtest.h>

namespace {

const VaelFoundationModule& Kit(int kind) { return *BuildCatalogue::Find(kind)->module; }

MeshData Points(std::vector<Vec3> places) {
    MeshData shape;
    shape.positions = std::move(places);
    shape.normals.assign(shape.positions.size(), Up);
    return shape;
}

} // namespace

TEST(PieceFit, DecksKeepTheirRims) {
    VaelFoundationModule narrow = Kit(structure::Foundation);
    narrow.polygon = {{-2.8f, -4}, {2.8f, -4}, {2.8f, 4}, {-2.8f, 4}};
    MeshData fitted = PieceFit::Fit(
        Points({{4, 0.5f, 0}, {3.5f, 0.5f, 0}, {1.7f, 0.5f, 0}, {4.2f, 0.5f, 0}, {4, 0.5f, 4}, {0, 0, 0}}),
        Kit(structure::Foundation), narrow);
    const Vec3 wanted[] = {{2.8f, 0.5f, 0}, {2.3f, 0.5f, 0}, {1.1f, 0.5f, 0},
                           {3, 0.5f, 0},    {2.8f, 0.5f, 4}, {0, 0, 0}};
    for (size_t i = 0; i < std::size(wanted); i++)
        EXPECT_LT(Distance(fitted.positions[i], wanted[i]), 0.001f) << i;
}

TEST(PieceFit, RampsFollowTheirCellsSlope) {
    VaelFoundationModule lower = Kit(structure::Ramp);
    lower.polygon = {{-4, -4}, {4, -4}, {4, 2}, {-4, 2}};
    lower.surface = {{-4, 0, -4}, {4, 0, -4}, {4, 0.5f, 2}, {-4, 0.5f, 2}};
    MeshData fitted = PieceFit::Fit(Points({{0, 0.5f, 4}, {0, -0.7f, 4}}), Kit(structure::Ramp), lower);
    EXPECT_LT(Distance(fitted.positions[0], {0, 0.5f, 2}), 0.001f);
    EXPECT_LT(Distance(fitted.positions[1], {0, -0.7f, 2}), 0.001f); // below the slope, heights stay the same
}

TEST(PieceFit, WallsStretchBetweenTheirEnds) {
    VaelFoundationModule shorter = Kit(structure::Wall), door = Kit(structure::DoorWall);
    shorter.spanLength = door.spanLength = 5.17f;
    MeshData wall =
        PieceFit::Fit(Points({{3.76f, 1, 0}, {-3.3f, 1, 0}, {1, 1, 0}}), Kit(structure::Wall), shorter);
    EXPECT_NEAR(wall.positions[0].x, 2.585f, 0.001f);
    EXPECT_NEAR(wall.positions[1].x, -2.125f, 0.001f);
    EXPECT_NEAR(wall.positions[2].x, 0.634f, 0.001f);
    EXPECT_NEAR(PieceFit::Fit(Points({{1.05f, 1, 0}}), Kit(structure::DoorWall), door).positions[0].x, 1.05f,
                1e-6f);
}

TEST(PieceFit, JointsReachTheirWalls) {
    VaelFoundationModule square = Kit(structure::WallCorner);
    constexpr float Half = 0.7071068f; // the sine of 45°: these walls meet at a right angle
    square.cornerAngle = 90;
    square.junctionDirections = {{-Half, 0, -Half}, {-Half, 0, Half}};
    square.junctionOrigins = {Vec3(0), Vec3(0)};
    square.junctionUps = {Up, Up};
    Vec2 arm = Kit(structure::WallCorner).junctionRays[1] * 0.24f;
    MeshData joint = PieceFit::Fit(Points({{arm.x, 2, arm.y}}), Kit(structure::WallCorner), square);
    EXPECT_LT(Distance(joint.positions[0], {-0.24f * Half, 2, 0.24f * Half}), 0.001f);
}
