#include "engine/physics/Body.h"
#include "engine/core/Log.h"
#include "engine/physics/BulletMaths.h"
#include "engine/physics/PhysicsWorld.h"

namespace engine {
namespace {

/// Returns whether a value is finite. If not, logs an error: the value would spread to everything that the
/// body touches.
bool Usable(Vec3 value, const Body& body, std::string_view what) {
    if (IsFinite(value)) return true;
    LogErrorOnce(Format("\"{}\" was given a {} that is not a number.", body.Object().Name(), what));
    return false;
}

} // namespace

Body::Body() : part(std::make_unique<BodyPart>(*this)) {}
Body::~Body() = default;

void Body::OnEnabled() { PhysicsWorld::Get().Add(*part); }
void Body::OnDisabled() { PhysicsWorld::Get().Remove(*part); }

// Properties

bool Body::Kinematic() const { return part->kinematic; }

void Body::SetKinematic(bool on) {
    if (on == part->kinematic) return;
    part->kinematic = on;
    part->target.reset();
    PhysicsWorld::Get().Change(*part);
}

float Body::Mass() const { return part->mass; }

void Body::SetMass(float kilograms) {
    if (kilograms == part->mass || !(kilograms > 0)) return;
    part->mass = kilograms;
    part->ApplyMass();
}

void Body::SetDamping(float linear, float angular) {
    if (linear == part->damping && angular == part->spinDamping) return;
    part->damping = linear;
    part->spinDamping = angular;
    part->ApplyDamping();
}

void Body::SetLargestSpin(float radiansPerSecond) { part->largestSpin = radiansPerSecond; }

void Body::SetPartingSpeed(float speed) { part->partingSpeed = speed; }

void Body::FreezeRotation(bool on) {
    part->frozenRotation = on;
    part->ApplyMass();
}

void Body::SetContinuous(bool on) { part->continuous = on; }

void Body::SetCentreOfMass(Vec3 local) {
    part->centreOfMass = local;
    PhysicsWorld::Get().Change(*part);
}

// Motion

DVec3 Body::ExactPosition() const {
    if (!part->running) return Object().ExactPosition();
    PhysicsWorld::Get().Sync();
    return part->now.position;
}

Quat Body::Rotation() const {
    if (!part->running) return Object().Rotation();
    PhysicsWorld::Get().Sync();
    return part->now.rotation;
}

Vec3 Body::CentreOfMass() const {
    PhysicsWorld::Get().Sync();
    return Vec3(FromBullet(part->rigid.getWorldTransform().getOrigin()));
}

Vec3 Body::Velocity() const { return Vec3(FromBullet(part->rigid.getLinearVelocity())); }

void Body::SetVelocity(Vec3 velocity) {
    if (part->kinematic || !Usable(velocity, *this, "velocity")) return;
    part->rigid.setLinearVelocity(ToBullet(DVec3(velocity)));
    if (velocity != Vec3(0)) Wake();
}

Vec3 Body::Spin() const { return Vec3(FromBullet(part->rigid.getAngularVelocity())); }

void Body::SetSpin(Vec3 spin) {
    if (part->kinematic || !Usable(spin, *this, "spin")) return;
    float length = Length(spin);
    if (length > part->largestSpin) spin *= part->largestSpin / length;
    part->rigid.setAngularVelocity(ToBullet(DVec3(spin)));
    if (length > 0) Wake();
}

Vec3 Body::VelocityAt(Vec3 point) const { return Velocity() + Cross(Spin(), point - CentreOfMass()); }

void Body::AddForce(Vec3 newtons) {
    if (part->kinematic || newtons == Vec3(0) || !Usable(newtons, *this, "force")) return;
    part->rigid.applyCentralForce(ToBullet(DVec3(newtons)));
    Wake();
}

void Body::AddForceAt(Vec3 newtons, Vec3 point) {
    if (part->kinematic || newtons == Vec3(0) || !Usable(newtons, *this, "force") ||
        !Usable(point, *this, "point"))
        return;
    part->rigid.applyForce(ToBullet(DVec3(newtons)), ToBullet(DVec3(point - CentreOfMass())));
    Wake();
}

void Body::AddAcceleration(Vec3 acceleration) { AddForce(acceleration * part->mass); }

void Body::MoveTo(DVec3 position, Quat rotation) {
    if (!Usable(Vec3(position), *this, "position") ||
        !std::isfinite(rotation.x + rotation.y + rotation.z + rotation.w))
        return;
    if (!part->running) return Object().SetPose(position, rotation);
    PhysicsWorld::Get().MoveTo(*part, {position, Normalize(rotation)});
}

bool Body::Asleep() const { return !part->rigid.isActive(); }

// Does nothing to a body that is awake. Otherwise a body that is pushed gently in every step could never fall
// asleep.
void Body::Wake() {
    if (!part->rigid.isActive()) part->rigid.activate(true);
}

// Colliders

const std::vector<Collider*>& Body::Colliders() const {
    PhysicsWorld::Get().Sync();
    return part->colliders;
}

} // namespace engine
