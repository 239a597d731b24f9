#pragma once
#include "Game.h"
#include "engine/animation/BoneRole.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace engine {
class Body;
class Collider;
} // namespace engine

/// Turns an astronaut's animated body into eleven solid parts that fall under physics, and back. The owner
/// switches the animation off before `Start` and on after `Stop`, and calls `Fall` in every physics step.
class VaelAstronautRagdoll {
public:
    explicit VaelAstronautRagdoll(SceneObject& model) : model(model) {}
    ~VaelAstronautRagdoll() { Stop(); }

    /// Starts from the astronaut's current pose. `spin` is in radians per second; arms and legs get up to
    /// `flail` m/s more, each in its own direction. False when the model lacks a bone.
    bool Start(Vec3 velocity, Vec3 spin, float flail);
    void Stop();

    /// Does one physics step of gravity towards the moon's centre. Returns the hardest hit on hips, chest or
    /// head, in m/s, and sets `at` to where it was.
    float Fall(float gravity, Vec3& at);
    /// Pulls the body towards the place and speed that a crewmate's computer reports.
    void Pull(DVec3 target, Vec3 velocity, float strength) const;
    void Ignore(Collider& other, bool ignore) const;

    bool Active() const { return !parts.empty(); }
    Body* Hips() const;
    SceneObject* Head() const { return Active() ? parts[2].bone.Get() : nullptr; }
    float Speed() const;   ///< of the fastest part, m/s
    float Turning() const; ///< of the hips, radians per second

private:
    struct Part {
        Ref<SceneObject> bone, shapes;
        Ref<Body> body;
        Vec3 rest; ///< the bone's place on its parent before the fall
        Vec3 lastVelocity{0};
    };
    /// The directions of the astronaut's trunk, in the world.
    struct Frame {
        Vec3 right, up, forward;
    };
    bool FindBones();
    Frame BodyFrame() const;
    SceneObject* Bone(BoneRole role) const { return bones[size_t(role)]; }
    DVec3 At(BoneRole role) const { return Bone(role)->ExactPosition(); }
    void AddPart(int index, const Frame& frame);
    void AddShapes(int index, SceneObject& holder, const Frame& frame);
    void AddLimb(SceneObject& holder, DVec3 from, DVec3 to, float radius, float longer);
    void AddJoint(int index, const Frame& frame);
    template <class T, class... A> void AddShape(SceneObject& holder, DVec3 at, Quat turn, A... arguments);
    void Grip();

    Ref<SceneObject> model;
    std::vector<Ref<SceneObject>> bones; // by role
    std::vector<Part> parts;
    std::vector<Ref<Collider>> colliders;
    bool gripped = false;
};
