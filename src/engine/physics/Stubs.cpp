// Holds the places of bodies that are still being written.
#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Skeleton.h"
#include "engine/core/NotBuiltYet.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/SphereCollider.h"

namespace engine {

struct CollisionShape::Data {};
CollisionShape::CollisionShape() = default;
CollisionShape::~CollisionShape() = default;
CollisionShape::Pointer CollisionShape::Triangles(const MeshData&) { return nullptr; }
CollisionShape::Pointer CollisionShape::Hull(const MeshData&) { return nullptr; }
bool CollisionShape::Convex() const { return false; }
Bounds CollisionShape::Box() const { return {}; }

Collider::~Collider() = default;
void Collider::SetTrigger(bool on) { trigger = on; }
Body* Collider::AttachedBody() const { return Object().InParents<Body>(); }
Event<const Touch&>& Collider::Touched() {
    static Event<const Touch&> none;
    return none;
}
Bounds Collider::WorldBounds() const { return {}; }
Vec3 Collider::ClosestPoint(DVec3 point) const { return Vec3(point); }
bool Collider::RayCast(DVec3, Vec3, float, RayHit&) const { return false; }
bool Collider::Penetrates(DVec3, Quat, const Collider&, Vec3&, float&) const { return false; }
void Collider::Ignore(Collider&, Collider&, bool) {}
void Collider::Changed() {}
void Collider::OnEnabled() { NOT_BUILT_YET("colliders"); }
void Collider::OnDisabled() {}
btCollisionShape* BoxCollider::MakeShape(Vec3, Vec3&) const { return nullptr; }
btCollisionShape* SphereCollider::MakeShape(Vec3, Vec3&) const { return nullptr; }
btCollisionShape* CapsuleCollider::MakeShape(Vec3, Vec3&) const { return nullptr; }
btCollisionShape* MeshCollider::MakeShape(Vec3, Vec3&) const { return nullptr; }
void BoxCollider::SetBox(Vec3 newCentre, Vec3 newSize) { centre = newCentre, size = newSize; }
void SphereCollider::SetSphere(Vec3 newCentre, float newRadius) { centre = newCentre, radius = newRadius; }
void CapsuleCollider::SetCapsule(Vec3 newCentre, float newRadius, float newHeight) {
    centre = newCentre, radius = newRadius, height = newHeight;
}
void MeshCollider::SetShape(CollisionShape::Pointer newShape) { shape = std::move(newShape); }

Body::Body() = default;
Body::~Body() = default;
bool Body::Kinematic() const { return true; }
void Body::SetKinematic(bool) {}
float Body::Mass() const { return 1; }
void Body::SetMass(float) {}
float Body::Damping() const { return 0; }
float Body::SpinDamping() const { return 0; }
void Body::SetDamping(float, float) {}
void Body::SetLargestSpin(float) {}
void Body::FreezeRotation(bool) {}
void Body::SetContinuous(bool) {}
void Body::SetCentreOfMass(Vec3) {}
DVec3 Body::ExactPosition() const { return Object().ExactPosition(); }
Quat Body::Rotation() const { return Object().Rotation(); }
Vec3 Body::CentreOfMass() const { return Position(); }
Vec3 Body::Velocity() const { return Vec3(0); }
void Body::SetVelocity(Vec3) {}
Vec3 Body::Spin() const { return Vec3(0); }
void Body::SetSpin(Vec3) {}
Vec3 Body::VelocityAt(Vec3) const { return Vec3(0); }
void Body::AddForce(Vec3) {}
void Body::AddForceAt(Vec3, Vec3) {}
void Body::AddAcceleration(Vec3) {}
void Body::MoveTo(DVec3 position, Quat rotation) { Object().SetPose(position, rotation); }
bool Body::Asleep() const { return false; }
void Body::Wake() {}
const std::vector<Collider*>& Body::Colliders() const {
    static const std::vector<Collider*> none;
    return none;
}
void Body::OnEnabled() { NOT_BUILT_YET("moving bodies"); }
void Body::OnDisabled() {}

Body* RayHit::AttachedBody() const { return collider ? collider->AttachedBody() : nullptr; }
Vec2 RayHit::TextureCoordinate() const { return Vec2(0); }
QueryShape QueryShape::Sphere(DVec3 centre, float radius) { return {Kind::Sphere, centre, {1, 0, 0, 0}, {radius, 0, 0}}; }
QueryShape QueryShape::Capsule(DVec3 from, DVec3 to, float radius) {
    Vec3 axis(to - from);
    return {Kind::Capsule, (from + to) * 0.5, FromTo(Up, axis), {radius, Length(axis) / 2, 0}};
}
QueryShape QueryShape::Box(DVec3 centre, Vec3 halfSize, Quat rotation) { return {Kind::Box, centre, rotation, halfSize}; }
bool RayCast(DVec3, Vec3, float, RayHit&, QueryFilter, ColliderTest) { return false; }
int RayCastAll(DVec3, Vec3, float, std::span<RayHit>, QueryFilter, ColliderTest) { return 0; }
bool ShapeCast(const QueryShape&, Vec3, float, RayHit&, QueryFilter, ColliderTest) { return false; }
int ShapeCastAll(const QueryShape&, Vec3, float, std::span<RayHit>, QueryFilter, ColliderTest) { return 0; }
int Overlap(const QueryShape&, std::span<Collider*>, QueryFilter, ColliderTest) { return 0; }
bool Overlaps(const QueryShape&, QueryFilter, ColliderTest) { return false; }
void Physics::Start() {}

std::string_view BoneName(BoneRole) { return {}; }
void Skeleton::MapByName() {}
void Skeleton::SetBone(BoneRole role, SceneObject* bone) { bones[int(role)] = bone; }
std::shared_ptr<const Clip> Clip::FromPoses(std::string name, const std::vector<Pose>&, bool loops) {
    auto clip = std::make_shared<Clip>();
    clip->name = std::move(name), clip->loops = loops;
    return clip;
}
int Animator::Add(std::shared_ptr<const Clip> clip, float rate) {
    NOT_BUILT_YET("animation");
    inputs.push_back({std::move(clip), 0, rate, 0});
    return int(inputs.size()) - 1;
}
void Animator::Clear() { inputs.clear(); }
void Animator::Evaluate() {}
void Animation::Start() {}

} // namespace engine
