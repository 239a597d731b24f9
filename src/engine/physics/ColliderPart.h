#pragma once
#include "engine/physics/Collider.h"

#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <BulletCollision/CollisionShapes/btCollisionShape.h>

namespace engine {

struct BodyPart;

/// What the simulation keeps of a running collider. It may stand still by itself, be one of a body's solids,
/// or be a trigger that a body carries along. Only meant for this folder.
struct ColliderPart {
    Collider& collider;
    std::unique_ptr<btCollisionShape> shape;
    std::shared_ptr<const void> keeps;
    Vec3 centre{0}, scale{1};

    BodyPart* carrier = nullptr;
    btTransform inCarrier;    ///< its pose as seen from the body's centre of mass
    btCollisionObject object; ///< not used by solid colliders of a body

    bool SolidOfBody() const { return carrier && !collider.Trigger(); }
    btTransform Pose() const;
    static ColliderPart* Of(const btCollisionShape* shape) {
        return static_cast<ColliderPart*>(shape->getUserPointer());
    }
};

} // namespace engine
