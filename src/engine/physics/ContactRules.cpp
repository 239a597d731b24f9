#include "engine/physics/ContactRules.h"
#include "engine/physics/PhysicsWorld.h"

#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>
#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>

extern btShapePairCallback gCompoundCompoundChildShapePairCallback;

namespace engine {
namespace {

// Solid surfaces that are at most this far apart, in metres, count as touching.
constexpr btScalar TouchGap = 0.01;
// Surfaces that slide slower than this, in metres per second, hold each other by their static friction.
constexpr btScalar SlidingSpeed = 0.05;

btScalar Combined(Combine first, Combine second, btScalar a, btScalar b) {
    switch (std::max(first, second)) {
    case Combine::Average:
        return (a + b) / 2;
    case Combine::Minimum:
        return std::min(a, b);
    case Combine::Multiply:
        return a * b;
    default:
        return std::max(a, b);
    }
}

btVector3 SpeedAt(const ColliderPart& part, const btVector3& point) {
    if (!part.carrier) return {0, 0, 0};
    const btRigidBody& rigid = part.carrier->rigid;
    return rigid.getVelocityInLocalPoint(point - rigid.getWorldTransform().getOrigin());
}

void CombineSurfaces(btManifoldPoint& point, const ColliderPart& a, const ColliderPart& b) {
    btVector3 speed = SpeedAt(a, point.m_positionWorldOnA) - SpeedAt(b, point.m_positionWorldOnB);
    speed -= point.m_normalWorldOnB * speed.dot(point.m_normalWorldOnB);
    bool slides = speed.length2() > SlidingSpeed * SlidingSpeed;
    const PhysicsMaterial& one = a.collider.Material();
    const PhysicsMaterial& other = b.collider.Material();
    auto friction = [slides](const PhysicsMaterial& m) {
        return slides ? m.dynamicFriction : m.staticFriction;
    };
    point.m_combinedFriction =
        Combined(one.frictionCombine, other.frictionCombine, friction(one), friction(other));
    point.m_combinedRestitution = Combined(one.bounceCombine, other.bounceCombine, one.bounce, other.bounce);
}

ColliderPart* PartOf(const btCollisionObjectWrapper* wrapper) {
    while (wrapper && !wrapper->m_shape->getUserPointer())
        wrapper = wrapper->m_parent; // from a triangle to its mesh
    return wrapper ? ColliderPart::Of(wrapper->m_shape) : nullptr;
}

bool TouchAdded(btManifoldPoint& point, const btCollisionObjectWrapper* first, int firstPart, int firstIndex,
                const btCollisionObjectWrapper* second, int secondPart, int secondIndex) {
    ColliderPart* a = PartOf(first);
    ColliderPart* b = PartOf(second);
    if (!a || !b) return false;
    Touches& touches = PhysicsWorld::Get().touches;
    if (a->collider.Trigger() || b->collider.Trigger()) {
        if (point.getDistance() <= 0) touches.NoteVisit(*a, *b);
        return false;
    }
    // Bodies that slide over a mesh would trip over the edges between its triangles. The library can prevent
    // this only for still meshes.
    auto isTriangle = [](const btCollisionObjectWrapper* w) {
        return w->m_shape->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE;
    };
    if (isTriangle(first) && !a->carrier)
        btAdjustInternalEdgeContacts(point, first, second, firstPart, firstIndex);
    if (isTriangle(second) && !b->carrier)
        btAdjustInternalEdgeContacts(point, second, first, secondPart, secondIndex);
    CombineSurfaces(point, *a, *b);
    if (point.getDistance() <= TouchGap) touches.NoteContact(*a, *b);
    return false;
}

} // namespace

void UseContactRules() {
    gContactAddedCallback = TouchAdded;
    gCompoundChildShapePairCallback = MayTouch;
    gCompoundCompoundChildShapePairCallback = MayTouch;
}

bool MayTouch(const btCollisionShape* first, const btCollisionShape* second) {
    const ColliderPart* a = ColliderPart::Of(first);
    const ColliderPart* b = ColliderPart::Of(second);
    if (!a || !b) return true; // one is a whole body, whose colliders are checked one by one
    return !(a->carrier && a->carrier == b->carrier) && !a->collider.Ignores(b->collider);
}

} // namespace engine
