#include "engine/physics/Joint.h"
#include "engine/physics/PhysicsWorld.h"

#include <BulletDynamics/ConstraintSolver/btGeneric6DofSpring2Constraint.h>

namespace engine {

Joint::Joint(Body& to, Vec3 twistAxis, Vec3 swingAxis, Limits limits)
    : to(to), twistAxis(twistAxis), swingAxis(swingAxis), limits(limits) {}
Joint::~Joint() = default;

void Joint::OnEnabled() {
    if (!to) return;
    // The library twists a body about this frame's x axis; its z axis is our `swingAxis`.
    Quat frame = Look(swingAxis, Cross(swingAxis, twistAxis));
    const SceneObject& other = to->Object();
    frameInOwn = Inverse(Object().Rotation()) * frame;
    frameInOther = Inverse(other.Rotation()) * frame;
    anchorInOther = DVec3(Inverse(other.Rotation()) * Vec3(Object().ExactPosition() - other.ExactPosition()));
    PhysicsWorld::Get().Add(*this);
}

void Joint::OnDisabled() { PhysicsWorld::Get().Remove(*this); }

} // namespace engine
