#include "engine/core/Time.h"
#include "engine/physics/PhysicsScene.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace engine;
using testing::ElementsAre;

namespace {

/// Records an event's calls: "+name" when a touch begins, "=name" while it lasts, "-name" when it ends.
struct Diary {
    std::vector<std::string> lines;
    void Listen(Event<const Touch&>& event) {
        event.Add([this](const Touch& touch) {
            lines.push_back("+=-"[int(touch.phase)] + touch.other.Object().Name());
        });
    }
    std::vector<std::string> Take() { return std::exchange(lines, {}); }
};

} // namespace

TEST(Colliders, BodiesTellWhatTheyTouch) {
    PhysicsScene scene;
    Collider& floor = scene.Box({0, 1999.5, 0}, {9, 1, 9});
    floor.Object().SetName("floor");
    Collider& wall = scene.Box({1.05, 2001, 0}, {1, 2, 9});
    wall.Object().SetName("wall");
    SceneObject& object = scene.Object("capsule", {0.05, 2000.6, 0});
    object.Add<CapsuleCollider>(Vec3(0), 0.5f, 1.2f);
    Body& body = scene.Falling(object);
    body.FreezeRotation(true);
    Diary diary;
    diary.Listen(body.Touched);

    scene.Step();
    EXPECT_THAT(diary.Take(), ElementsAre("+floor", "+wall"));
    scene.Step();
    EXPECT_THAT(diary.Take(), ElementsAre("=floor", "=wall"));
    scene.Step(100);
    ASSERT_TRUE(body.Asleep());
    diary.Take();
    scene.Step();
    EXPECT_THAT(diary.Take(), ElementsAre()) << "sleeping";
    object.SetPosition({-1, 2000.6, 0});
    scene.Step();
    EXPECT_THAT(diary.Take(), testing::UnorderedElementsAre("=floor", "-wall"));
    floor.SetEnabled(false);
    scene.Step();
    EXPECT_THAT(diary.Take(), ElementsAre()) << "what is switched off sends no end";
}

TEST(Colliders, TriggersNoticeBodiesInEveryStep) {
    PhysicsScene scene;
    scene.Box({0, -0.5, 0}, {9, 1, 9});
    SceneObject& carrier = scene.Object("carrier", {0, 1, 0});
    carrier.Add<BoxCollider>(Vec3(0, 5, 0));
    carrier.Add<Body>().SetKinematic(true);
    Collider& trigger = SceneObject::Create("volume", &carrier).Add<BoxCollider>(Vec3(0), Vec3(2));
    trigger.SetTrigger(true);
    Diary diary;
    diary.Listen(trigger.Touched());
    scene.Step(2);
    EXPECT_THAT(diary.Take(), ElementsAre()) << "neither the floor nor its own body";

    SceneObject& visitor = scene.Object("visitor", {0, 0.5, 0});
    visitor.Add<SphereCollider>(Vec3(0), 0.5f);
    Body& body = visitor.Add<Body>();
    scene.Step();
    EXPECT_THAT(diary.Take(), ElementsAre("+visitor"));
    scene.Step(60);
    ASSERT_TRUE(body.Asleep());
    EXPECT_EQ(diary.Take().size(), 60u);
    body.SetKinematic(true);
    scene.Step();
    EXPECT_THAT(diary.Take(), ElementsAre("=visitor"));

    carrier.SetPosition({5, 1, 0});
    scene.Step();
    EXPECT_THAT(diary.Take(), ElementsAre("-visitor"));
    carrier.SetPosition({0, 1, 0});
    scene.Step();
    EXPECT_THAT(diary.Take(), ElementsAre("+visitor"));
    trigger.SetTrigger(false);
    scene.Step();
    EXPECT_THAT(diary.Take(), ElementsAre());
}

TEST(Colliders, PairsIgnoreEachOtherUntilToldOtherwise) {
    PhysicsScene scene;
    Collider& floor = scene.Box({0, 1999.5, 0}, {9, 1, 9});
    auto fallen = [&](Body& body, int steps) {
        double from = body.ExactPosition().y;
        scene.Step(steps);
        return from - body.ExactPosition().y > 0.1;
    };
    SceneObject& object = scene.Object("mug", {0, 2000.2, 0});
    auto& cup = object.Add<BoxCollider>(Vec3(0), Vec3(0.4f));
    auto& handle = object.Add<BoxCollider>(Vec3(0.3f, 0, 0), Vec3(0.2f));
    Body& mug = scene.Falling(object);
    EXPECT_FALSE(fallen(mug, 50));
    Collider::Ignore(floor, cup);
    EXPECT_FALSE(fallen(mug, 10)) << "the handle still stands there";
    Collider::Ignore(handle, floor);
    floor.SetEnabled(false);
    floor.SetEnabled(true);
    EXPECT_TRUE(fallen(mug, 50));
    object.SetPosition({0, 2000.2, 0});
    mug.SetVelocity(Vec3(0));
    Collider::Ignore(floor, cup, false);
    EXPECT_FALSE(fallen(mug, 100));
}

TEST(Colliders, BodiesWakeWhenTheGroundChanges) {
    auto ground = [](float height) {
        return CollisionShape::Triangles(GroundPatch(2000, 40, 20, [=](Vec3) { return height; }));
    };
    PhysicsScene scene;
    auto& mesh = scene.Object("ground", {0, 2000, 0}).Add<MeshCollider>(ground(0));
    SceneObject& object = scene.Object("crate", {0.3, 2000.2, 0});
    object.Add<BoxCollider>(Vec3(0), Vec3(0.4f));
    Body& crate = scene.Falling(object);
    auto settle = [&] {
        scene.Step(250);
        EXPECT_TRUE(crate.Asleep());
        return object.Position().y - 2000;
    };
    EXPECT_NEAR(settle(), 0.2f, 0.005f);
    mesh.SetShape(ground(-0.5f));
    EXPECT_NEAR(settle(), -0.3f, 0.005f);
    Collider& plate = scene.Box({0, 1999.6, 0}, {2, 0.2f, 2});
    object.SetPosition({0, 2000, 0});
    EXPECT_NEAR(settle(), -0.1f, 0.005f);
    plate.Object().SetPosition({5, 1999.6, 0});
    EXPECT_NEAR(settle(), -0.3f, 0.005f);
}

TEST(Colliders, MaterialsCombine) {
    struct Case {
        PhysicsMaterial floor, box;
        // Metres that the box slides in two seconds on a slope of 20°. Static friction above the slope's
        // tangent, 0.36, holds it.
        float slides;
    };
    float pull = 1.62f * std::sin(0.349f), press = 1.62f * std::cos(0.349f);
    auto path = [&](float friction) { return (pull - press * friction) * 2 * 2 / 2; };
    PhysicsMaterial rough{.dynamicFriction = 0.8f, .staticFriction = 0.9f},
        ice{.dynamicFriction = 0, .staticFriction = 0};
    PhysicsMaterial grip = rough, slick = ice;
    grip.frictionCombine = Combine::Maximum;
    slick.frictionCombine = Combine::Minimum;
    PhysicsMaterial stuck{.dynamicFriction = 0.1f, .staticFriction = 0.6f};
    for (auto& [floor, box, slides] : {Case{rough, ice, 0},
                                       {grip, ice, 0},
                                       {rough, slick, path(0)},
                                       {ice, ice, path(0)},
                                       {stuck, stuck, 0}}) {
        PhysicsScene scene;
        scene.gravity = 0;
        scene.Box({0, 0, 0}, {40, 1, 9}).SetMaterial(floor);
        SceneObject& object = scene.Object("box", {0, 0.75, 0});
        object.Add<BoxCollider>(Vec3(0), Vec3(0.5f)).SetMaterial(box);
        Body& body = object.Add<Body>();
        scene.Step(100, [&] { body.AddAcceleration({pull, -press, 0}); });
        EXPECT_NEAR(object.Position().x, slides, 0.05f + slides * 0.05f);
    }
}

/// A walker climbs stairs while the ground is replaced again and again, and then rides a lift.
TEST(Colliders, WalkerOnTheMoon) {
    PhysicsScene scene;
    auto hills = [](Vec3 p) {
        return 0.8f * std::sin(p.x * 0.2f) * std::cos(p.z * 0.13f) *
               std::clamp(std::abs(p.x) - 4, 0.0f, 1.0f);
    };
    CollisionShape::Pointer shapes[2] = {CollisionShape::Triangles(GroundPatch(2000, 80, 60, hills)),
                                         CollisionShape::Triangles(GroundPatch(2000, 80, 59, hills))};
    auto& ground = scene.Object("ground", {0, 2000, 0}).Add<MeshCollider>(shapes[0]);
    for (int i = 0; i < 6; i++)
        scene.Box({0.4 * i, 2000 + 0.1 * i, 0}, {0.4f, 0.2f, 4}); // six steps, each 10 cm higher
    SceneObject& lift = scene.Object("lift", {3.8, 2000.5, 0});
    lift.Add<BoxCollider>(Vec3(0), Vec3(3.2f, 0.2f, 4));
    Body& platform = lift.Add<Body>();
    platform.SetKinematic(true);

    SceneObject& object = scene.Object("walker", {-20, 2003, 0});
    object.Add<CapsuleCollider>(Vec3(0), 0.4f, 1.8f);
    Body& body = object.Add<Body>();
    body.SetMass(80);
    body.FreezeRotation(true);
    body.SetContinuous(true);
    auto others = [&](const Collider& collider) { return &collider.Object() != &object; };

    // Moves as the player's astronaut does: a ball that is cast down finds the ground, low steps are climbed,
    // and the feet stay on the floor.
    bool grounded = false;
    const double standing = 0.72 + 0.34 - 0.05; // height of the player's middle above the floor
    float step = Time::PhysicsDelta(), climbing = 0;
    auto walk = [&](float speed) {
        DVec3 at = body.ExactPosition();
        Vec3 up = Normalize(Vec3(at)), wanted = Right * speed;
        RayHit floor, front, top;
        grounded = ShapeCast(QueryShape::Sphere(at + DVec3(up * 0.05f), 0.34f), -up, grounded ? 1.25f : 0.88f,
                             floor, {}, others);
        Vec3 velocity = body.Velocity();
        if (!grounded) return body.SetVelocity(velocity - up * 1.62f * step);
        wanted = Normalize(ProjectOnPlane(wanted, floor.normal)) * speed;
        DVec3 feet = at - DVec3(up * 0.9f);
        QueryShape shape = QueryShape::Capsule(at - DVec3(up * 0.5f) - DVec3(Right * 0.1f),
                                               at + DVec3(up * 0.5f) - DVec3(Right * 0.1f), 0.38f);
        bool blocked = speed > 0 && ShapeCast(shape, Right, speed * step + 0.16f, front, {}, others) &&
                       Dot(front.normal, up) < 0.65f;
        DVec3 above = DVec3(front.point + Right * 0.06f);
        above += DVec3(up) * (0.67 - Dot(above - feet, DVec3(up)));
        if (blocked && RayCast(above, -up, 0.72f, top) && 0.67f - top.distance > 0.02f)
            climbing = 0.69f - top.distance;
        else
            climbing = 0;
        if (climbing > 0) return body.SetVelocity(Right * speed + up * std::min(climbing / step, 5.0f));
        body.SetVelocity(wanted - floor.normal * std::clamp((floor.distance - 0.72f) / step, 0.0f, 4.0f) +
                         platform.Velocity() * float(floor.collider == lift.Get<Collider>()));
    };

    float highest = 0, lowest = 9, jolt = 0;
    DVec3 before = body.ExactPosition();
    int steps = 0;
    for (; steps < 600 && body.ExactPosition().x < 4; steps++) {
        if (steps % 25 == 0) ground.SetShape(shapes[steps / 25 % 2]);
        walk(4);
        scene.Step();
        DVec3 now = body.ExactPosition();
        RayHit hit;
        if (steps > 120 && now.x < -1 && RayCast(now, -Normalize(Vec3(now)), 9, hit, {}, others)) {
            highest = std::max(highest, hit.distance);
            lowest = std::min(lowest, hit.distance);
            jolt = std::max(jolt, std::abs(float(Distance(now, before)) / step - 4));
        }
        before = now;
    }
    EXPECT_LT(steps, 450) << "he was held up";
    EXPECT_LT(highest - lowest, 0.07f);
    EXPECT_LT(jolt, 0.6f);
    EXPECT_NEAR(body.Position().y, 2000.6 + standing, 0.05) << "up the stair, on the lift";

    double height = 2000.5;
    scene.Step(150, [&] {
        walk(0);
        platform.MoveTo({3.8, height += 0.02, 0}, {1, 0, 0, 0});
    });
    EXPECT_NEAR(body.Position().y, height + 0.1 + standing, 0.05);
    EXPECT_NEAR(body.Position().x, 4, 0.2);
}
