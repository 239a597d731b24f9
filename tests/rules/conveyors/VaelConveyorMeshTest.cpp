#include "rules/conveyors/VaelConveyorMesh.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/maths/Scalar.h"

#include <gtest/gtest.h>

namespace {

constexpr Vec3 Home{0, 2000, 0};

/// Makes a box between two corners.
std::shared_ptr<Mesh> Box(Vec3 low, Vec3 high) {
    MeshData data = Mesh::Cube()->Data();
    for (Vec3& p : data.positions) p = low + (p + Vec3(0.5f)) * (high - low);
    return std::make_shared<Mesh>("box", data);
}

VaelConveyorKit TestKit() {
    VaelConveyorKit kit;
    kit.materials.resize(2);
    // The outline runs clockwise: `Build` must reverse it.
    kit.profiles = {{"bed", 0, 0, {{{{-0.4f, -0.1f}, {-0.4f, 0}, {0.4f, 0}, {0.4f, -0.1f}}}}}};
    kit.feet = {Box({-0.41f, 0, -0.11f}, {0.41f, 0.05f, 0.11f}), {1}};
    kit.columns = {Box({-0.3f, 0, -0.05f}, {0.3f, 1, 0.05f}), {1}};
    kit.columnsHeight = 1;
    kit.legLow = 0.1f;
    kit.legTop = 0.9f;
    return kit;
}

VaelConveyorPath Course(Vec3 end, Vec3 endDirection) { return {Home, Forward, Home + end, endDirection, {}}; }

/// The signed volume inside a closed mesh: positive if its faces point outwards.
float Volume(const MeshData& mesh) {
    float volume = 0;
    for (size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
        Vec3 a = mesh.positions[mesh.indices[i]], b = mesh.positions[mesh.indices[i + 1]],
             c = mesh.positions[mesh.indices[i + 2]];
        volume += Dot(a, Cross(b, c)) / 6;
    }
    return volume;
}

} // namespace

TEST(VaelConveyorMesh, SweptBodyIsClosedAndFacesOutwards) {
    VaelConveyorKit kit = TestKit();
    for (auto [end, direction] : {std::pair(Vec3(0, 0, 8), Forward), std::pair(Vec3(4, 0, 4), Right)}) {
        VaelConveyorPath course = Course(end, direction);
        auto belt = VaelConveyorMesh::Build(course, kit, {.details = false, .origin = Home});
        EXPECT_NEAR(Volume(belt.mesh), 0.08f * course.Length(), 0.01f);
        EXPECT_EQ(belt.materials.size(), 1u);
        EXPECT_TRUE(belt.supports.empty()); // nothing says where the ground is
    }
}

TEST(VaelConveyorMesh, JointsAndSupportsShareTheLength) {
    VaelConveyorKit kit = TestKit();
    struct Case {
        float length;
        int joints;
        std::vector<float> supports;
    };
    for (const Case& c :
         {Case{10, 5, {0.3f, 9.7f}}, Case{12, 6, {0.3f, 6, 11.7f}}, Case{0.8f, 1, {0.3f, 0.5f}}}) {
        EXPECT_EQ(VaelConveyorMesh::Joints(kit, c.length).joints, c.joints) << c.length;
        auto supports = VaelConveyorMesh::SupportDistances(kit, c.length);
        ASSERT_EQ(supports.size(), c.supports.size()) << c.length;
        for (size_t i = 0; i < supports.size(); i++)
            EXPECT_NEAR(supports[i], c.supports[i], 1e-4) << c.length;
    }
}

TEST(VaelConveyorMesh, SupportsReachTheGroundBelow) {
    VaelConveyorKit kit = TestKit();
    VaelConveyorPath course = Course({0, 0, 10}, Forward);
    for (float depth : {0.3f, 0.85f, 3.0f}) {
        VaelConveyorMesh::Wishes wishes{.details = false, .origin = Home};
        wishes.ground = [&](Vec3, Vec3) { return std::optional(depth); };
        auto belt = VaelConveyorMesh::Build(course, kit, wishes);
        EXPECT_EQ(belt.supports.size(), depth > 0.33f ? 2u : 0u);
        float lowest = 0;
        for (Vec3 p : belt.mesh.positions) lowest = std::min(lowest, p.y);
        EXPECT_NEAR(lowest, depth > 0.33f ? -depth : -0.1f, 0.01f) << depth;
    }
}

TEST(VaelConveyorMesh, OutlinesWithNotchesAreFilledOnce) {
    std::vector<Vec2> notched{{0, 0}, {2, 0}, {2, 2}, {1, 0.5f}, {0, 2}};
    auto triangles = VaelConveyorMesh::EarClip(notched);
    ASSERT_EQ(triangles.size(), 9u);
    float area = 0;
    for (size_t i = 0; i < 9; i += 3) {
        Vec2 a = notched[size_t(triangles[i])], b = notched[size_t(triangles[i + 1])],
             c = notched[size_t(triangles[i + 2])];
        float twice = (b - a).x * (c - a).y - (b - a).y * (c - a).x;
        EXPECT_GT(twice, 0);
        area += twice / 2;
    }
    EXPECT_NEAR(area, 2.5f, 1e-5);
}
