#include "engine/physics/PhysicsScene.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace engine;

namespace {

MeshData CubeMesh(float size) {
    MeshData mesh;
    for (int i = 0; i < 8; i++)
        mesh.positions.push_back(Vec3(i & 1, i >> 1 & 1, i >> 2) * size - Vec3(size / 2));
    mesh.indices = {0, 4, 2, 2, 4, 6, 1, 3, 5, 3, 7, 5, 0, 1, 4, 1, 5, 4,
                    2, 6, 3, 3, 6, 7, 0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6};
    return mesh;
}

/// One collider of each kind, all one metre high and centred on the object.
std::vector<std::pair<std::string, std::function<Collider&(SceneObject&)>>> Kinds() {
    return {
        {"box", [](SceneObject& o) -> Collider& { return o.Add<BoxCollider>(); }},
        {"ball", [](SceneObject& o) -> Collider& { return o.Add<SphereCollider>(); }},
        {"capsule", [](SceneObject& o) -> Collider& { return o.Add<CapsuleCollider>(Vec3(0), 0.3f, 1.0f); }},
        {"hull",
         [](SceneObject& o) -> Collider& { return o.Add<MeshCollider>(CollisionShape::Hull(CubeMesh(1))); }},
        {"triangles", [](SceneObject& o) -> Collider& {
             return o.Add<MeshCollider>(CollisionShape::Triangles(CubeMesh(1)));
         }}};
}

} // namespace

TEST(Queries, EveryShapeAnswersAlikeFarFromTheCentre) {
    for (auto& [name, add] : Kinds()) {
        for (bool carried : {false, true}) {
            SCOPED_TRACE(name + (carried ? " on a body" : ""));
            PhysicsScene scene;
            DVec3 at(0, 2000, 30);
            SceneObject& object = scene.Object("target", at);
            if (carried) object.Add<Body>().SetKinematic(true);
            Collider& collider = add(object);

            RayHit hit;
            ASSERT_TRUE(RayCast(at + DVec3(0.1, 3, 0.1), -Up, 10, hit));
            EXPECT_EQ(hit.collider, &collider);
            EXPECT_EQ(hit.AttachedBody() != nullptr, carried);
            EXPECT_NEAR(hit.distance, name == "ball" || name == "capsule" ? 2.52f : 2.5f, 0.02f);
            EXPECT_GT(hit.normal.y, 0.87f);
            EXPECT_FALSE(RayCast(at + DVec3(0.1, 3, 0.1), -Up, 2, hit)) << "too short";
            EXPECT_FALSE(RayCast(at, Up, 10, hit)) << "from inside";

            ASSERT_TRUE(ShapeCast(QueryShape::Sphere(at + DVec3(0, 3, 0), 0.25f), -Up, 10, hit));
            EXPECT_NEAR(hit.distance, 2.25f, 0.003f);
            EXPECT_GT(hit.normal.y, 0.99f);

            // `ShapeCast` ignores what the shape overlaps at its start; `ShapeCastAll` reports it at distance
            // 0.
            QueryShape touching = QueryShape::Box(at + DVec3(0, 0.6, 0), Vec3(0.2f), {1, 0, 0, 0});
            for (Vec3 direction : {Up, -Up, Right}) {
                EXPECT_FALSE(ShapeCast(touching, direction, 3, hit));
                RayHit hits[4];
                ASSERT_EQ(ShapeCastAll(touching, direction, 3, hits), 1);
                EXPECT_EQ(hits[0].distance, 0);
                EXPECT_EQ(hits[0].normal, -direction);
            }
            EXPECT_TRUE(Overlaps(touching));
            EXPECT_FALSE(Overlaps(QueryShape::Capsule(at + DVec3(0, 0.71, 0), at + DVec3(0, 2, 0), 0.2f)));
        }
    }
}

TEST(Queries, AllHitsAreTheNearestInOrder) {
    PhysicsScene scene;
    for (int i : {3, 1, 4, 0, 2}) scene.Box({i * 2.0, 0, 0}, Vec3(1)).Object().SetName(std::to_string(i));
    RayHit hits[3];
    ASSERT_EQ(RayCastAll({-2, 0, 0}, Right, 100, hits), 3);
    for (int i = 0; i < 3; i++) EXPECT_EQ(hits[i].collider->Object().Name(), std::to_string(i));

    Collider* found[8];
    EXPECT_EQ(Overlap(QueryShape::Box({4, 0, 0}, {4.2f, 0.1f, 0.1f}, {1, 0, 0, 0}), found), 5);
    EXPECT_EQ(Overlap(QueryShape::Box({4, 0, 0}, {4.2f, 0.1f, 0.1f}, {1, 0, 0, 0}), std::span(found, 2)), 2);
}

TEST(Queries, LayersTriggersAndTestsDecideWhatCounts) {
    PhysicsScene scene;
    Collider& trigger = scene.Box({0, 3, 0}, Vec3(1));
    trigger.SetTrigger(true);
    Collider& held = scene.Box({0, 1.5, 0}, Vec3(1));
    held.Object().SetLayer(2);
    Collider& floor = scene.Box({0, 0, 0}, Vec3(1));

    auto first = [&](QueryFilter filter, ColliderTest counts = AnyCollider) {
        RayHit hit;
        return RayCast({0, 9, 0}, -Up, 20, hit, filter, counts) ? hit.collider : nullptr;
    };
    EXPECT_EQ(first({}), &floor);
    EXPECT_EQ(first({.layers = 5}), &held);
    EXPECT_EQ(first({.triggers = true}), &trigger);
    EXPECT_EQ(first({.layers = 5, .triggers = true}, [&](const Collider& c) { return !c.Trigger(); }), &held);
    EXPECT_EQ(first({.layers = 1u << 7}), nullptr);
}

TEST(Queries, SeeWhatCodeChangedJustNow) {
    PhysicsScene scene;
    RayHit hit;
    auto hits = [&](double x) { return RayCast({x, 9, 0}, -Up, 20, hit); };
    SceneObject& parent = scene.Object("parent");
    SceneObject& child = SceneObject::Create("child", &parent);
    auto& box = child.Add<BoxCollider>();
    EXPECT_TRUE(hits(0));
    parent.SetPosition({5, 0, 0});
    EXPECT_FALSE(hits(0));
    EXPECT_TRUE(hits(5));
    box.SetBox({0, 0, 0}, {9, 1, 1});
    EXPECT_TRUE(hits(1));
    parent.SetLocalScale({0.1f, 1, 1});
    EXPECT_FALSE(hits(1));
    parent.SetLocalScale({0, 0, 0});
    EXPECT_FALSE(hits(5));
    parent.SetLocalScale({1, 1, 1});
    EXPECT_TRUE(hits(5));
    parent.SetActive(false);
    EXPECT_FALSE(hits(5));
    parent.SetActive(true);
    EXPECT_TRUE(hits(5));
    child.Destroy(); // it still exists until the frame ends
    EXPECT_FALSE(hits(5));
}

TEST(Queries, MeshesAreMetFromTheFrontAtAnyScale) {
    PhysicsScene scene;
    MeshData slope; // rises by one metre per metre
    slope.positions = {{-1, -1, -1}, {1, 1, -1}, {-1, -1, 1}, {1, 1, 1}};
    slope.indices = {0, 2, 1, 1, 2, 3};
    slope.uvs = {{0, 0}, {1, 0}, {0, 1}, {1, 1}};
    SceneObject& object = scene.Object("slope", {0, 50, 0});
    auto& collider = object.Add<MeshCollider>(CollisionShape::Triangles(slope, true));
    object.SetLocalScale({3, 1, 3});

    RayHit hit;
    ASSERT_TRUE(RayCast({1.5, 60, -1.5}, -Up, 20, hit));
    EXPECT_NEAR(hit.distance, 9.5f, 1e-4f);
    EXPECT_NEAR(Angle(hit.normal, Vec3(-1, 3, 0)), 0, 0.1f);
    EXPECT_NEAR(Distance(hit.TextureCoordinate(), Vec2(0.75f, 0.25f)), 0, 1e-4f);
    EXPECT_FALSE(RayCast({1.5, 40, -1.5}, Up, 20, hit)) << "the back doesn't count";
    EXPECT_FALSE(ShapeCast(QueryShape::Sphere({1.5, 40, -1.5}, 0.3f), Up, 20, hit));
    EXPECT_TRUE(collider.RayCast({1.5, 60, -1.5}, -Up, 20, hit));
    EXPECT_FALSE(collider.RayCast({1.5, 60, -1.5}, Up, 20, hit));
}

TEST(Queries, OneColliderAgainstAnother) {
    PhysicsScene scene;
    Collider& box = scene.Box({10, 0, 0}, Vec3(2), AxisTurn(Up, 45));
    EXPECT_NEAR(Distance(box.ClosestPoint({10, 5, 0}), Vec3(10, 1, 0)), 0, 1e-3f);
    EXPECT_NEAR(Distance(box.ClosestPoint({0, 0, 0}), Vec3(10 - std::sqrt(2.0f), 0, 0)), 0, 3e-3f);
    EXPECT_EQ(box.ClosestPoint({10.1, 0, 0}), Vec3(10.1f, 0, 0));
    EXPECT_NEAR(box.WorldBounds().Size().x, 2 * std::sqrt(2.0f), 1e-3f);

    // A robot's body is first 5 cm inside a wall, then clear of it. The wall is a hull in the first round,
    // and made of triangles in the second.
    Collider& robot =
        scene.Object("robot", {0, 0, 50}).Add<MeshCollider>(CollisionShape::Hull(CubeMesh(0.4f)));
    for (bool triangles : {false, true}) {
        MeshData cube = CubeMesh(2);
        Collider& wall =
            scene.Object("wall", {-20, 0.9, 0})
                .Add<MeshCollider>(triangles ? CollisionShape::Triangles(cube) : CollisionShape::Hull(cube));
        Vec3 direction;
        float depth;
        ASSERT_TRUE(robot.Penetrates({-18.85, 0.2, 0.1}, AxisTurn(Up, 90), wall, direction, depth));
        EXPECT_NEAR(Angle(direction, Right), 0, 1);
        EXPECT_NEAR(depth, 0.05f, 0.006f);
        EXPECT_FALSE(robot.Penetrates({-18.75, 0.2, 0.1}, AxisTurn(Up, 90), wall, direction, depth));
    }
}
