#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/PhysicsScene.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace engine;

namespace {

MeshData Mug() {
    MeshData mesh;
    for (int i = 0; i < 12; i++) {
        for (float y : {0.0f, 0.144f}) {
            mesh.positions.push_back(
                {0.0695f * std::cos(float(i) * Pi / 6), y, 0.0695f * std::sin(float(i) * Pi / 6)});
        }
    }
    return mesh;
}

CollisionShape::Pointer SmoothGround() {
    return CollisionShape::Triangles(GroundPatch(2000, 40, 20, [](Vec3) { return 0.0f; }));
}

} // namespace

TEST(Bodies, FallStandAndSleep) {
    struct Case {
        std::string name;
        float standing; // height of the object's origin above the ground, at rest
        std::function<void(SceneObject&)> solids;
    };
    Case cases[] = {{"ball", 0.2f, [](SceneObject& o) { o.Add<SphereCollider>(Vec3(0), 0.2f); }},
                    {"box", 0.2f, [](SceneObject& o) { o.Add<BoxCollider>(Vec3(0), Vec3(0.4f)); }},
                    {"mug with a handle", 0,
                     [](SceneObject& o) {
                         o.Add<MeshCollider>(CollisionShape::Hull(Mug()));
                         o.Add<BoxCollider>(Vec3(-0.09f, 0.075f, 0), Vec3(0.045f, 0.09f, 0.022f));
                     }},
                    {"box on a child", 0.7f, [](SceneObject& o) {
                         SceneObject::Create("child", &o).Add<BoxCollider>(Vec3(0, -0.5f, 0), Vec3(0.4f));
                     }}};
    for (bool triangles : {true, false}) {
        for (const Case& test : cases) {
            SCOPED_TRACE(test.name + (triangles ? " on triangles" : " on a box"));
            PhysicsScene scene;
            if (triangles)
                scene.Object("ground", {0, 2000, 0}).Add<MeshCollider>(SmoothGround());
            else
                scene.Box({0, 1999.5, 0}, {9, 1, 9});
            SceneObject& object = scene.Object(test.name, {0.3, 2000.3 + test.standing, 0.2});
            test.solids(object);
            Body& body = scene.Falling(object, 0.35f);
            scene.Step(300);
            EXPECT_TRUE(body.Asleep());
            EXPECT_NEAR(body.ExactPosition().y, 2000 + test.standing, 0.005);
            EXPECT_LT(Angle(object.UpAxis(), Up), 0.5f);
        }
    }
}

TEST(Bodies, NothingIsFastEnoughToPassAThinWall) {
    PhysicsScene scene;
    scene.Box({0, 0, 0}, {20, 0.02f, 20});
    scene.Object("ground", {0, -30, 0}).Add<MeshCollider>(SmoothGround());
    for (float speed : {15.0f, 40.0f, 100.0f}) {
        for (double wall : {0.0, -30.0}) {
            std::vector<Body*> bodies;
            for (int i = 0; i < 40; i++) {
                SceneObject& object = scene.Object("thrown", {-9 + i * 0.45, wall + 5 + i * 0.03, 0.3});
                if (i % 2)
                    object.Add<SphereCollider>(Vec3(0), 0.075f);
                else
                    object.Add<BoxCollider>(Vec3(0), Vec3(0.15f));
                Body& body = object.Add<Body>();
                body.SetContinuous(true);
                body.SetVelocity({0, -speed, 0});
                body.SetSpin({1, 2, 3});
                bodies.push_back(&body);
            }
            scene.Step(60);
            for (Body* body : bodies) {
                EXPECT_GT(body->Position().y, wall) << speed;
                body->Object().DestroyNow();
            }
        }
    }
}

// Mugs with a handle on one side, as a running player drops them.
TEST(Bodies, NothingStandsStillWhileItIsFast) {
    PhysicsScene scene;
    scene.Object("ground", {0, 2000, 0}).Add<MeshCollider>(SmoothGround());
    std::vector<Body*> mugs;
    for (int i = 0; i < 40; i++) {
        Quat turned = AxisTurn(Normalize(Vec3(1, float(i % 5) - 2, float(i % 3) - 1)), float(i) * 37);
        SceneObject& mug = scene.Object("mug", {-9 + i * 0.45, 2001, 0}, turned);
        mug.Add<MeshCollider>(CollisionShape::Hull(Mug()));
        mug.Add<BoxCollider>(Vec3(-0.09f, 0.075f, 0), Vec3(0.045f, 0.09f, 0.022f));
        Body& body = scene.Falling(mug);
        body.SetContinuous(true);
        body.SetVelocity({0, -2, 6});
        mugs.push_back(&body);
    }
    std::vector<int> stood(mugs.size());
    for (int step = 0; step < 100; step++) {
        std::vector<Vec3> before;
        for (Body* mug : mugs) before.push_back(mug->CentreOfMass());
        scene.Step();
        for (size_t i = 0; i < mugs.size(); i++) {
            bool moved = Distance(before[i], mugs[i]->CentreOfMass()) > 0.001;
            stood[i] = moved || Length(mugs[i]->Velocity()) < 1 ? 0 : stood[i] + 1;
            EXPECT_LT(stood[i], 5) << i;
        }
    }
}

// A vehicle drives over a boulder that fits between its wheels.
TEST(Bodies, NothingStopsAtWhatFitsBetweenItsSolids) {
    PhysicsScene scene;
    scene.Box({0, 0, 0}, Vec3(0.5f));
    SceneObject& cart = scene.Object("cart", {0, 0, -5});
    cart.Add<BoxCollider>(Vec3(0, 0.5f, 0), Vec3(1.3f, 0.4f, 2));
    for (float x : {-0.6f, 0.6f}) cart.Add<BoxCollider>(Vec3(x, -0.1f, 0), Vec3(0.1f, 0.8f, 2));
    Body& body = cart.Add<Body>();
    body.SetContinuous(true);
    body.SetVelocity({0, 0, 20});
    scene.Step(50);
    EXPECT_NEAR(body.Position().z, 15, 0.1f);
}

TEST(Bodies, ForcesActInTheStepThatTheyAreGivenIn) {
    PhysicsScene scene;
    float step = Time::PhysicsDelta();
    SceneObject& object = scene.Object("long", {0, 500, 0});
    object.Add<BoxCollider>(Vec3(0), Vec3(2, 1, 1));
    Body& body = object.Add<Body>();
    body.SetMass(4);
    body.AddForce({8, 0, 0});
    scene.Step();
    EXPECT_NEAR(body.Velocity().x, 2 * step, 1e-6f);
    EXPECT_NEAR(body.Position().x, 2 * step * step, 1e-6f);
    scene.Step();
    EXPECT_NEAR(body.Velocity().x, 2 * step, 1e-6f) << "a force acts once";

    // A force beside the centre of mass turns the box about it. The inertia is m (w² + h²) / 12.
    body.SetVelocity(Vec3(0));
    body.SetCentreOfMass({-0.5f, 0, 0});
    body.SetDamping(0, 0);
    EXPECT_NEAR(body.CentreOfMass().x, body.Position().x - 0.5f, 1e-4f);
    body.AddForceAt({0, 3, 0}, body.CentreOfMass() + Right);
    scene.Step();
    EXPECT_NEAR(body.Spin().z, 3 * step / (4 * 5.0f / 12), 1e-4f);
    EXPECT_NEAR(body.VelocityAt(body.CentreOfMass() + Right * 2.0f).y, 3 * step / 4 + 2 * body.Spin().z,
                1e-5f);

    body.SetLargestSpin(12);
    body.SetSpin({0, 99, 0});
    EXPECT_NEAR(Length(body.Spin()), 12, 1e-4f);
}

TEST(Bodies, DampingIsARate) {
    PhysicsScene scene;
    Body& body = scene.Object("capsule").Add<Body>();
    body.SetDamping(1.6f, 0.65f);
    body.SetVelocity({10, 0, 0});
    body.SetSpin({0, 5, 0});
    scene.Step(50);
    EXPECT_NEAR(body.Velocity().x, 10 * std::exp(-1.6f), 0.1f);
    EXPECT_NEAR(body.Spin().y, 5 * std::exp(-0.65f), 0.05f);
}

TEST(Bodies, AreDrawnBetweenTheirStepsUnlessPlaced) {
    PhysicsScene scene;
    SceneObject& object = scene.Object("moving", {0, 100, 0});
    Body& body = object.Add<Body>();
    body.SetDamping(0, 0);
    body.SetVelocity({10, 0, 0}); // 0.2 m in each step
    Frame::Reset();
    Frame::Run(0.03); // a step and a half
    EXPECT_NEAR(body.Position().x, 0.2f, 1e-5f);
    EXPECT_NEAR(object.Position().x, 0.1f, 1e-5f);
    Frame::Run(0.005); // no step, but time passes
    EXPECT_NEAR(object.Position().x, 0.15f, 1e-5f);

    object.SetRotation(AxisTurn(Up, 90)); // turned by code, it still moves smoothly
    Frame::Run(0.01);
    EXPECT_NEAR(object.Position().x, 0.25f, 1e-5f);
    EXPECT_NEAR(Angle(object.Rotation(), AxisTurn(Up, 90)), 0, 0.1f);

    object.SetPosition({50, 100, 0});
    EXPECT_EQ(body.Position().x, 50);
    Frame::Run(0.002); // no step
    EXPECT_EQ(object.Position().x, 50);
    Frame::Run(0.02);
    EXPECT_GE(object.Position().x, 50);
    EXPECT_LE(object.Position().x, 50.2f);
    Frame::Reset();
}

TEST(Bodies, BelowOtherBodiesKeepTheirOwnPoses) {
    PhysicsScene scene;
    SceneObject& hips = scene.Object("hips", {0, 100, 0});
    SceneObject& bone = SceneObject::Create("bone", &hips);
    SceneObject& arm = SceneObject::Create("arm", &bone);
    arm.SetPosition({1, 100, 0});
    Body& armBody = arm.Add<Body>();
    Body& hipsBody = hips.Add<Body>();
    hipsBody.SetDamping(0, 0);
    armBody.SetDamping(0, 0);
    hipsBody.SetVelocity({0, 5, 0});
    hipsBody.SetSpin({0, 0, 3});
    armBody.SetVelocity({0, -5, 0});
    Frame::Reset();
    for (int i = 0; i < 20; i++) Frame::Run(0.025);
    EXPECT_NEAR(hips.Position().y, 102.5f, 0.1f);
    EXPECT_NEAR(Distance(arm.Position(), Vec3(1, 97.5f, 0)), 0, 0.1f);
    EXPECT_NEAR(Angle(arm.Rotation(), Quat(1, 0, 0, 0)), 0, 0.1f);
    EXPECT_NEAR(armBody.Velocity().y, -5, 1e-5f);
    Frame::Reset();
}

TEST(Bodies, MovedByCodePushAndCarryOthers) {
    PhysicsScene scene;
    SceneObject& lift = scene.Object("lift", {0, 2000, 0});
    lift.Add<BoxCollider>(Vec3(0), Vec3(4, 0.2f, 4));
    Body& floor = lift.Add<Body>();
    floor.SetKinematic(true);
    SceneObject& crate = scene.Object("crate", {0.5, 2000.4, 0.5});
    crate.Add<BoxCollider>(Vec3(0), Vec3(0.6f));
    Body& load = scene.Falling(crate, 20);
    scene.Step(100);
    ASSERT_TRUE(load.Asleep());

    double height = 2000, across = 0;
    scene.Step(100, [&] { floor.MoveTo({across += 0.01, height += 0.02, 0}, {1, 0, 0, 0}); });
    EXPECT_NEAR(floor.Velocity().y, 1, 1e-3f);
    EXPECT_NEAR(crate.Position().y, height + 0.4, 0.01);
    EXPECT_NEAR(crate.Position().x, across + 0.5, 0.05);

    scene.Step(100, [&] { floor.MoveTo({across, height, 0}, {1, 0, 0, 0}); });
    EXPECT_TRUE(load.Asleep()) << "a lift that is told to stay lets its load sleep";

    lift.SetPosition({0, 1990, 0}); // placed instead of moved, so it has no speed
    scene.Step();
    EXPECT_EQ(floor.Velocity(), Vec3(0));
    EXPECT_GT(crate.Position().y, height);

    floor.SetKinematic(false);
    floor.SetVelocity({0, 0, 1});
    scene.Step(50);
    EXPECT_NEAR(lift.Position().z, 1, 0.01f);
}

TEST(Bodies, WhatIsNoNumberStaysWithItsCulprit) {
    PhysicsScene scene;
    scene.Box({0, 1999.5, 0}, {9, 1, 9});
    std::vector<SceneObject*> boxes;
    for (int i = 0; i < 3; i++) {
        boxes.push_back(&scene.Object("box " + std::to_string(i), {0, 2000.2 + i * 0.4, 0}));
        boxes.back()->Add<BoxCollider>(Vec3(0), Vec3(0.4f));
        scene.Falling(*boxes.back());
    }
    float nothing = std::numeric_limits<float>::quiet_NaN();
    LogCapture log;
    scene.Step(20);
    scene.falling[1]->AddForce({0, nothing, 0});
    scene.falling[1]->SetSpin({nothing, 0, 0});
    boxes[1]->SetPosition({nothing, 0, 0});
    scene.Box({nothing, 0, 0}, Vec3(1)).Object().SetName("wall");
    scene.Step(100);
    EXPECT_TRUE(log.Contains("\"wall\""));
    for (int i = 0; i < 3; i++) EXPECT_NEAR(boxes[size_t(i)]->Position().y, 2000.2 + i * 0.4, 0.02);
    EXPECT_TRUE(log.Contains("\"box 1\""));
    EXPECT_FALSE(log.Contains("\"box 0\""));
}

TEST(Bodies, EqualScenesGiveEqualBits) {
    auto run = [] {
        PhysicsScene scene;
        scene.Object("ground", {0, 2000, 0}).Add<MeshCollider>(SmoothGround());
        for (int i = 0; i < 30; i++) {
            SceneObject& object = scene.Object("box", {(i % 3) * 0.3, 2000.5 + i * 0.45, (i % 5) * 0.1},
                                               Euler({i * 20.0f, i * 7.0f, 0}));
            object.Add<BoxCollider>(Vec3(0), Vec3(0.4f));
            scene.Falling(object);
        }
        scene.Step(200);
        std::vector<double> places;
        for (Body* body : scene.falling) {
            DVec3 at = body->ExactPosition();
            places.insert(places.end(), {at.x, at.y, at.z});
        }
        return places;
    };
    EXPECT_EQ(run(), run());
}
