#pragma once
#include "engine/physics/Collider.h"

#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <BulletCollision/CollisionShapes/btCollisionShape.h>

namespace engine {

struct BodyPart;

/// A running collider as the simulation holds it: by itself, as one of a body's solids, or as a trigger that
/// a body carries along. For this folder.
struct ColliderPart {
    Collider& collider;
    std::unique_ptr<btCollisionShape> shape;
    std::shared_ptr<const void> keeps;
    Vec3 centre{0}, scale{1};

    BodyPart* carrier = nullptr;
    btTransform inCarrier;    ///< seen from the body's centre of mass
    btCollisionObject object; ///< unused by solids that a body carries

    bool SolidOfBody() const { return carrier && !collider.Trigger(); }
    btTransform Pose() const;
    static ColliderPart* Of(const btCollisionShape* shape) {
        return static_cast<ColliderPart*>(shape->getUserPointer());
    }
};

} // namespace engine
