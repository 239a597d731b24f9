#include "play/building/VaelEdgeRailing.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/MeshTools.h"

#include <gtest/gtest.h>

namespace {

/// One bay of a railing: a bar at half height, and a handrail 0.08 m thick at a height of 1 m.
std::shared_ptr<Mesh> Bay() {
    MeshData bay = CubeMesh({0.04f, 0.04f, 2.02f}), handrail = CubeMesh({0.08f, 0.08f, 2.02f});
    for (Vec3& p : bay.positions) p += Vec3(0, 0.5f, 1.25f);
    for (Vec3& p : handrail.positions) p += Vec3(0, 1, 1.25f);
    Append(bay, handrail);
    return std::make_shared<Mesh>("bay", std::move(bay));
}

} // namespace

TEST(VaelEdgeRailing, FillsItsLengthAndMeetsItsNeighbour) {
    SceneObject& root = SceneObject::Create("rail");
    auto& railing = root.Add<VaelEdgeRailing>();
    railing.railMesh = Bay();
    railing.postMesh = Mesh::Cube();
    railing.railMaterials.resize(2);
    railing.postMaterials.resize(1);

    railing.Build(6, 0.5f);
    EXPECT_EQ(railing.Posts(), 4);
    SceneObject* rails = root.FindDeep("Rails");
    Bounds box = rails->Get<MeshRenderer>()->mesh->Box();
    EXPECT_NEAR(box.low.z, -0.09f, 0.005f); // the handrail is rounded at both ends, which have no neighbours
    EXPECT_NEAR(box.high.z, 6.09f, 0.005f);
    EXPECT_NEAR(box.high.y, 1.54f, 0.01f);
    railing.Build(6, 0.5f);
    EXPECT_EQ(root.FindDeep("Rails"), rails); // the same size as before: nothing is built anew

    // A neighbour continues to the right and has the post: the handrail ends halfway round the bend.
    railing.Build(6, 0, {}, {.next = Right, .offset = Vec3(0), .nextUp = Up, .post = false});
    EXPECT_EQ(railing.Posts(), 3);
    const MeshData& mesh = root.FindDeep("Rails")->Get<MeshRenderer>()->mesh->Data();
    Vec3 last(0);
    for (size_t i = mesh.positions.size() - 16; i < mesh.positions.size(); i++)
        last += mesh.positions[i] / 16.0f;
    EXPECT_NEAR(last.x, 6 - last.z, 0.001f); // on the diagonal on which both handrails meet
    EXPECT_GT(last.z, 5.9f);
    for (Vec3 p : mesh.positions) ASSERT_TRUE(std::isfinite(p.x + p.y + p.z));
    root.DestroyNow();
}
