#include "engine/graphics/Mesh.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/MeshTools.h"
#include "engine/graphics/SkinnedRenderer.h"
#include "engine/graphics/gl/RangeList.h"

#include <gtest/gtest.h>

using namespace engine;

// If all triangles of a closed shape face outwards, its computed volume is positive. The normals must point
// outwards, too.
TEST(MeshTools, ShapesFaceOutwards) {
    struct {
        const char* name;
        MeshData mesh;
        float volume;
    } cases[] = {{"cube", CubeMesh({1, 2, 3}), 6},
                 {"sphere", SphereMesh(1, 32, 48), 4.19f},
                 {"capsule", CapsuleMesh(0.5f, 2, 48), 1.309f},
                 {"cylinder", CylinderMesh(0.5f, 2, 48), 1.571f}};
    for (auto& [name, mesh, volume] : cases) {
        float sum = 0;
        for (size_t i = 0; i < mesh.indices.size(); i += 3) {
            Vec3 a = mesh.positions[mesh.indices[i]], b = mesh.positions[mesh.indices[i + 1]],
                 c = mesh.positions[mesh.indices[i + 2]];
            sum += Dot(a, Cross(b, c)) / 6;
            EXPECT_GT(Dot(Cross(b - a, c - a), mesh.normals[mesh.indices[i]]), 0) << name;
        }
        EXPECT_NEAR(sum, volume, volume * 0.02f) << name;
    }
}

TEST(MeshTools, CoarserLevelsKeepTheShape) {
    MeshData mesh = SphereMesh(2, 40, 60);
    size_t finest = mesh.indices.size();
    AddLevels(mesh);
    ASSERT_GE(mesh.levels, 3);
    Mesh shown("ball", mesh);
    EXPECT_EQ(shown.Parts(), 1);
    EXPECT_EQ(shown.Range(0, 0).count, finest);
    for (int level = 1; level < shown.Levels(); level++) {
        EXPECT_LT(shown.Range(0, level).count, shown.Range(0, level - 1).count);
        EXPECT_GT(shown.Range(0, level).count, 0u);
    }
}

TEST(Mesh, RefusesTrianglesWithoutVertices) {
    MeshData mesh = QuadMesh();
    mesh.indices.push_back(9);
    EXPECT_THROW(Mesh("broken", mesh), std::invalid_argument);
    Mesh quad("quad", QuadMesh());
    EXPECT_THROW(quad.SetIndices({0, 1, 4}), std::invalid_argument);
    EXPECT_EQ(quad.Data().indices, QuadMesh().indices);
    EXPECT_THROW(quad.SetPositions({Vec3(0)}), std::invalid_argument);
}

TEST(SkinnedRenderer, BlendsNamedShapes) {
    MeshData hand = QuadMesh();
    hand.shapes = {{"Fist.L", {2}, {Vec3(0, 0, 1)}, {}}};
    auto& renderer = SceneObject::Create("hand").Add<SkinnedRenderer>();
    renderer.mesh = std::make_shared<Mesh>("hand", hand);
    EXPECT_EQ(renderer.ShownMesh(), renderer.mesh);
    renderer.SetShape("Fist.L", 50);
    EXPECT_EQ(renderer.ShownMesh()->Data().positions[2], hand.positions[2] + Vec3(0, 0, 0.5f));
    EXPECT_EQ(renderer.mesh->Data().positions[2], hand.positions[2]);
    renderer.SetShape("Fist.R", 50); // there is no such shape
    renderer.mesh = Mesh::Quad();    // a mesh without shapes
    EXPECT_EQ(renderer.ShownMesh()->Data().positions, hand.positions);
    renderer.mesh = std::make_shared<Mesh>("hand", hand);
    renderer.SetShape("Fist.L", 0);
    EXPECT_EQ(renderer.ShownMesh(), renderer.mesh);
    renderer.Object().DestroyNow();
}

TEST(LineRenderer, ChangesItsMeshOnlyWithItsPoints) {
    auto& line = SceneObject::Create("line").Add<LineRenderer>();
    EXPECT_TRUE(line.ShownMesh()->Data().indices.empty());
    line.points = {{0, 0, 0}, {1, 0, 0}, {1, 0, 0}, {1, 1, 0}}; // has one point twice
    line.capVertices = 2;
    auto mesh = line.ShownMesh();
    uint32_t before = mesh->VertexRevision();
    EXPECT_EQ(mesh->Data().positions.size(), 2u * (3 + 2 + 2));
    line.ShownMesh();
    EXPECT_EQ(mesh->VertexRevision(), before);
    line.points.pop_back();
    line.ShownMesh();
    EXPECT_NE(mesh->VertexRevision(), before);
    line.Object().DestroyNow();
}

TEST(RangeList, JoinsWhatComesBack) {
    RangeList list;
    list.Grow(100);
    uint32_t a = *list.Take(40), b = *list.Take(30), c = *list.Take(30);
    EXPECT_FALSE(list.Take(1));
    list.Return(a, 40);
    list.Return(c, 30);
    EXPECT_FALSE(list.Take(60));
    list.Return(b, 30);
    EXPECT_EQ(list.Take(100), 0u);
    list.Grow(150);
    EXPECT_EQ(list.Take(50), 100u);
}

TEST(SkinnedRenderer, KnowsHowFarItsBonesCarryIt) {
    SceneObject& root = SceneObject::Create("arm");
    SceneObject& elbow = SceneObject::Create("elbow", &root);
    elbow.SetLocalPosition({0, 10, 0});
    auto& renderer = root.Add<SkinnedRenderer>();
    MeshData arm = CubeMesh({1, 20, 1}); // its upper end is at the elbow
    for (Vec3 position : arm.positions) arm.bones.push_back({position.y > 0 ? 1 : 0, 0, 0, 0});
    arm.weights.assign(arm.positions.size(), {1, 0, 0, 0});
    renderer.mesh = std::make_shared<Mesh>("arm", std::move(arm));
    renderer.Bind({root, elbow});
    elbow.SetLocalPosition({30, 10, 0});

    Bounds box = renderer.WorldBounds();
    EXPECT_TRUE(box.Contains({30.5f, 10, 0.5f}));
    EXPECT_TRUE(box.Contains({0.5f, -10, 0.5f}));
    EXPECT_LT(box.high.x, 31); // the arm ends at 30.5, so the box is tight
    root.DestroyNow();
}
