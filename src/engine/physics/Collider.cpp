#include "engine/physics/Collider.h"
#include "engine/physics/BulletMaths.h"
#include "engine/physics/NarrowPhase.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/PhysicsWorld.h"

#include <BulletCollision/CollisionShapes/btSphereShape.h>

#include <algorithm>

namespace engine {

Collider::Collider() = default;
Collider::~Collider() = default;

void Collider::SetTrigger(bool on) {
    if (on == trigger) return;
    PhysicsWorld::Get().Remove(*this); // needs the old value of `trigger`
    trigger = on;
    Changed();
}

Body* Collider::AttachedBody() const {
    for (SceneObject* object = &Object(); object; object = object->Parent()) {
        Body* body = object->Get<Body>();
        if (body && body->Running()) return body;
    }
    return nullptr;
}

Event<const Touch&>& Collider::Touched() {
    if (!touched) {
        touched = std::make_unique<Event<const Touch&>>();
        if (trigger) Changed(); // a trigger meets bodies only once this event exists
    }
    return *touched;
}

void Collider::Changed() { PhysicsWorld::Get().Change(*this); }
void Collider::OnDisabled() { PhysicsWorld::Get().Remove(*this); }

Bounds Collider::WorldBounds() const {
    PhysicsWorld::Get().Sync();
    if (!part) return {};
    btVector3 low, high;
    part->shape->getAabb(part->Pose(), low, high);
    return {Vec3(FromBullet(low)), Vec3(FromBullet(high))};
}

Vec3 Collider::ClosestPoint(DVec3 point) const {
    PhysicsWorld::Get().Sync();
    if (!part || !part->shape->isConvex()) return Vec3(point);
    btSphereShape dot(0);
    Gap gap;
    bool outside = FindGap(dot, btTransform(btQuaternion::getIdentity(), ToBullet(point)),
                           static_cast<const btConvexShape&>(*part->shape), part->Pose(), gap) &&
                   gap.distance > 0;
    return outside ? Vec3(FromBullet(gap.point)) : Vec3(point);
}

bool Collider::Penetrates(DVec3 position, Quat rotation, const Collider& other, Vec3& direction,
                          float& depth) const {
    PhysicsWorld::Get().Sync();
    if (!part || !other.part || !part->shape->isConvex()) return false;
    btTransform at = ToBullet(position, rotation);
    at.setOrigin(at * ToBullet(DVec3(part->centre * part->scale)));
    Gap gap;
    if (!FindOverlap(static_cast<const btConvexShape&>(*part->shape), at, *other.part, gap)) return false;
    direction = Vec3(FromBullet(gap.normal));
    depth = float(-gap.distance);
    return true;
}

// The newer of the two remembers that they ignore each other, since it is normally destroyed first: a thrown
// mug before its thrower.
void Collider::Ignore(Collider& a, Collider& b, bool ignore) {
    Collider& younger = a.Number() > b.Number() ? a : b;
    Collider& older = &younger == &a ? b : a;
    std::erase_if(younger.ignored, [&](const Ref<Collider>& known) { return !known || known == &older; });
    if (ignore) younger.ignored.push_back(older);
    for (Collider* collider : {&a, &b}) {
        if (collider->part) PhysicsWorld::Get().ForgetTouch(*collider->part);
    }
}

bool Collider::Ignores(const Collider& other) const {
    if (Number() < other.Number()) return other.Ignores(*this);
    return std::any_of(ignored.begin(), ignored.end(),
                       [&](const Ref<Collider>& known) { return known == &other; });
}

} // namespace engine
