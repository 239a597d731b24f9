#include "engine/physics/Joint.h"
#include "engine/physics/PhysicsScene.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Joints, LetABodyTurnSoFarToEachSide) {
    struct Case {
        Vec3 about;
        float degrees;
    };
    Vec3 twist = Right, swing = Forward, side = Up;
    for (Case c : {Case{twist, 50}, {-twist, 20}, {swing, 30}, {-swing, 30}, {side, 10}, {-side, 10}}) {
        PhysicsScene scene;
        Body& trunk = scene.Object("trunk", {0, 100, 0}, Euler({10, 50, 20})).Add<Body>();
        trunk.SetKinematic(true);
        SceneObject& object = scene.Object("limb", {0.5, 100, 0}, Euler({70, 10, 5}));
        object.Add<BoxCollider>(Vec3(0.1f, 0, 0), Vec3(0.4f));
        Body& limb = object.Add<Body>();
        object.Add<Joint>(trunk, twist, swing, Joint::Limits{-20, 50, 30, 10});
        Quat start = object.Rotation();
        scene.Step(200, [&] { limb.SetSpin(limb.Spin() * 0.9f + c.about * 0.05f); });
        EXPECT_NEAR(Angle(object.Rotation() * Inverse(start), AxisTurn(c.about, c.degrees)), 0, 1);
        EXPECT_NEAR(Distance(object.Position(), Vec3(0.5f, 100, 0)), 0, 1e-3f);
        limb.SetCentreOfMass(Vec3(0.2f)); // must not move the joint
        scene.Step(20);
        EXPECT_NEAR(Distance(object.Position(), Vec3(0.5f, 100, 0)), 0, 1e-3f);
    }
}

/// A man made of eleven bodies on nested bones is thrown over the ground.
TEST(Joints, ARagdollStaysInOnePiece) {
    PhysicsScene scene;
    auto hills = [](Vec3 p) { return 0.5f * std::sin(p.x) * std::cos(p.z); };
    scene.Object("ground", {0, 2000, 0})
        .Add<MeshCollider>(CollisionShape::Triangles(GroundPatch(2000, 80, 80, hills)));
    struct Limb {
        const char* name;
        int parent;
        float mass;
        Vec3 from, to; // the limb's ends, relative to the feet of the standing man
        float radius;
        Vec3 twist, swing;
        Joint::Limits limits;
    };
    Joint::Limits shoulder{-30, 30, 80, 80}, hip{-15, 15, 70, 40}, hinge{0, 140, 6, 6};
    Limb limbs[] = {
        {"hips", -1, 16, {-0.06f, 1, 0}, {0.06f, 1, 0}, 0.19f, {}, {}, {}},
        {"chest", 0, 24, {0, 1.25f, 0}, {0, 1.45f, 0}, 0.22f, Right, Forward, {-20, 30, 12, 12}},
        {"head", 1, 6, {0, 1.65f, 0}, {0, 1.85f, 0}, 0.2f, Right, Forward, {-30, 30, 25, 30}},
        {"left upper arm", 1, 3, {-0.3f, 1.5f, 0}, {-0.34f, 1.2f, 0}, 0.08f, -Up, Forward, shoulder},
        {"left lower arm", 3, 2.5f, {-0.34f, 1.2f, 0}, {-0.36f, 0.85f, 0}, 0.07f, -Right, -Up, hinge},
        {"right upper arm", 1, 3, {0.3f, 1.5f, 0}, {0.34f, 1.2f, 0}, 0.08f, -Up, Forward, shoulder},
        {"right lower arm", 5, 2.5f, {0.34f, 1.2f, 0}, {0.36f, 0.85f, 0}, 0.07f, -Right, -Up, hinge},
        {"left upper leg", 0, 8, {-0.12f, 0.95f, 0}, {-0.13f, 0.5f, 0}, 0.1f, -Up, Right, hip},
        {"left lower leg", 7, 5, {-0.13f, 0.5f, 0}, {-0.14f, 0.08f, 0}, 0.08f, Right, -Up, hinge},
        {"right upper leg", 0, 8, {0.12f, 0.95f, 0}, {0.13f, 0.5f, 0}, 0.1f, -Up, Right, hip},
        {"right lower leg", 9, 5, {0.13f, 0.5f, 0}, {0.14f, 0.08f, 0}, 0.08f, Right, -Up, hinge}};
    DVec3 feet(0, 2001, 0);
    std::vector<SceneObject*> bones;
    std::vector<Collider*> colliders;
    for (const Limb& limb : limbs) {
        SceneObject& bone =
            SceneObject::Create(limb.name, limb.parent < 0 ? &scene.root : bones[size_t(limb.parent)]);
        bone.SetPose(feet + DVec3(limb.parent < 0 ? Vec3(0, 1, 0) : limb.from),
                     AxisTurn(Vec3(1, 2, 3), float(bones.size()) * 40));
        bones.push_back(&bone);
    }
    for (size_t i = 0; i < bones.size(); i++) {
        const Limb& limb = limbs[i];
        SceneObject& shape = SceneObject::Create("shape", bones[i]);
        shape.SetPose(feet + DVec3((limb.from + limb.to) * 0.5f), FromTo(Up, limb.to - limb.from));
        colliders.push_back(&shape.Add<CapsuleCollider>(Vec3(0), limb.radius,
                                                        Distance(limb.from, limb.to) + 2 * limb.radius));
        Body& body = scene.Falling(*bones[i], limb.mass);
        body.SetDamping(0.02f, 0.35f);
        body.SetPartingSpeed(3);
        for (Collider* other : colliders) {
            if (other != colliders.back()) Collider::Ignore(*other, *colliders.back());
        }
        if (limb.parent >= 0)
            bones[i]->Add<Joint>(*scene.falling[size_t(limb.parent)], limb.twist, limb.swing, limb.limits);
        body.SetVelocity({4, 3, 1});
    }

    std::vector<Vec3> rest;
    for (SceneObject* bone : bones) rest.push_back(bone->LocalPosition());
    float open = 0, fastest = 0;
    for (int i = 0; i < 900; i++) {
        if (i == 300) {
            for (Body* body : scene.falling) body->SetDamping(0.7f, 1.6f); // as after a hard landing
        }
        scene.Step();
        for (size_t k = 1; k < bones.size(); k++)
            open = std::max(open, Distance(bones[k]->LocalPosition(), rest[k]));
        for (Body* body : scene.falling) fastest = std::max(fastest, Length(body->Velocity()));
    }
    EXPECT_LT(open, 0.03f);
    EXPECT_LT(fastest, 12);
    float speed = 0;
    for (Body* body : scene.falling) speed = std::max(speed, Length(body->Velocity()));
    EXPECT_LT(speed, 0.2f) << "he lies still";
    for (SceneObject* bone : bones) EXPECT_GT(Length(bone->Position()), 1999.4f) << bone->Name();
}
