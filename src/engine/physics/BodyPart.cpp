#include "engine/physics/BodyPart.h"
#include "engine/core/Time.h"
#include "engine/physics/BulletMaths.h"

namespace engine {
namespace {

// A body that stays slower than this, in metres and radians per second, falls asleep.
constexpr btScalar RestSpeed = 0.06, RestSpin = 0.12;

/// Converts a rate per second at which speed fades into what the library needs: the share of the speed that
/// is lost in one second.
btScalar LostInASecond(float rate) {
    btScalar kept = std::max(0.0f, 1 - rate * Time::PhysicsDelta());
    return 1 - std::pow(kept, 1 / btScalar(Time::PhysicsDelta()));
}

} // namespace

BodyPart::BodyPart(Body& body)
    : body(body), rigid(btRigidBody::btRigidBodyConstructionInfo(1, nullptr, &shape)) {
    rigid.setUserPointer(this);
    rigid.setSleepingThresholds(RestSpeed, RestSpin);
    rigid.setCollisionFlags(rigid.getCollisionFlags() | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);
    ApplyMass();
    ApplyDamping();
}

btTransform BodyPart::InSimulation(const Pose& pose) const {
    return ToBullet(pose.position, pose.rotation) * balance;
}

BodyPart::Pose BodyPart::FromSimulation() const {
    btTransform object = rigid.getWorldTransform() * balance.inverse();
    return {FromBullet(object.getOrigin()), FromBullet(object.getRotation())};
}

void BodyPart::Show(const Pose& pose) {
    SceneObject& object = body.Object();
    object.SetSimulatedPose(pose.position, pose.rotation);
    shown = {object.ExactPosition(), object.Rotation()};
}

void BodyPart::ApplyMass() {
    rigid.setMassProps(kinematic ? 0 : mass,
                       kinematic || frozenRotation ? btVector3(0, 0, 0) : inertia * mass);
    int flags = rigid.getCollisionFlags() &
                ~(btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_KINEMATIC_OBJECT);
    rigid.setCollisionFlags(kinematic ? flags | btCollisionObject::CF_KINEMATIC_OBJECT : flags);
    rigid.updateInertiaTensor();
    if (frozenRotation && !kinematic) rigid.setAngularVelocity({0, 0, 0});
}

void BodyPart::ApplyDamping() { rigid.setDamping(LostInASecond(damping), LostInASecond(spinDamping)); }

} // namespace engine
