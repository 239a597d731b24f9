#pragma once
#include "engine/graphics/MeshData.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/SphereCollider.h"
#include "engine/scene/Frame.h"

#include <functional>

/// Holds the objects of one test, and steps the physics with gravity towards the world's centre.
struct PhysicsScene {
    engine::SceneObject& root = engine::SceneObject::Create("physics test");
    std::vector<engine::Body*> falling;
    float gravity = 1.62f;

    PhysicsScene() { engine::Physics::Start(); }
    ~PhysicsScene() { root.DestroyNow(); }

    engine::SceneObject& Object(std::string name, engine::DVec3 position = engine::DVec3(0),
                                engine::Quat rotation = {1, 0, 0, 0}) {
        engine::SceneObject& object = engine::SceneObject::Create(std::move(name), &root);
        object.SetPose(position, rotation);
        return object;
    }
    engine::BoxCollider& Box(engine::DVec3 position, engine::Vec3 size,
                             engine::Quat rotation = {1, 0, 0, 0}) {
        return Object("box", position, rotation).Add<engine::BoxCollider>(engine::Vec3(0), size);
    }
    /// Gives an object a body that gravity pulls.
    engine::Body& Falling(engine::SceneObject& object, float kilograms = 1) {
        auto& body = object.Add<engine::Body>();
        body.SetMass(kilograms);
        falling.push_back(&body);
        return body;
    }

    void Step(int steps = 1, const std::function<void()>& before = nullptr) {
        for (int i = 0; i < steps; i++) {
            if (before) before();
            for (engine::Body* body : falling) {
                if (!body->Asleep())
                    body->AddAcceleration(-engine::Normalize(body->CentreOfMass()) * gravity);
            }
            engine::Frame::StepPhysics();
        }
    }
};

/// Makes a square patch of a ball's surface, round its top. Positions are relative to the top; `height`
/// returns how far a point is raised above the ball.
inline engine::MeshData GroundPatch(float radius, float width, int cells,
                                    const std::function<float(engine::Vec3)>& height) {
    engine::MeshData mesh;
    for (int z = 0; z <= cells; z++) {
        for (int x = 0; x <= cells; x++) {
            engine::Vec3 out = engine::Normalize(engine::Vec3(
                (float(x) / float(cells) - 0.5f) * width, radius, (float(z) / float(cells) - 0.5f) * width));
            engine::DVec3 point = engine::DVec3(out) * double(radius + height(out * radius));
            mesh.positions.push_back(engine::Vec3(point - engine::DVec3(0, radius, 0)));
        }
    }
    uint32_t row = uint32_t(cells) + 1;
    for (uint32_t z = 0; z + 1 < row; z++) {
        for (uint32_t x = 0; x + 1 < row; x++) {
            uint32_t i = z * row + x;
            for (uint32_t corner : {i, i + row, i + 1, i + 1, i + row, i + row + 1})
                mesh.indices.push_back(corner);
        }
    }
    return mesh;
}
