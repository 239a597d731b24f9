#pragma once
#include "engine/physics/ColliderPart.h"

#include <BulletCollision/CollisionShapes/btConvexShape.h>

// One collider against a ray or a convex shape: what queries are made of. For this folder.
namespace engine {

/// Where something that moves along a line meets a collider. Start one with the fraction of the line that
/// counts.
struct Meeting {
    btScalar fraction = 1;
    btVector3 point{0, 0, 0}, normal{0, 0, 0};
    int triangle = -1;
};

/// Each is true, and overwrites the meeting, only when it finds a nearer one.
bool MeetRay(const btVector3& from, const btVector3& to, const ColliderPart& part, Meeting& nearest);
bool MeetShape(const btConvexShape& shape, const btTransform& from, const btVector3& way,
               const ColliderPart& part, Meeting& nearest);

/// How far a shape is from a collider, negative when they overlap, and the normal from the collider towards
/// the shape.
struct Gap {
    btScalar distance = 0;
    btVector3 normal{0, 0, 0}, point{0, 0, 0}; ///< the point lies on the collider
};
bool FindGap(const btConvexShape& shape, const btTransform& at, const btConvexShape& other,
             const btTransform& otherAt, Gap& gap);
/// The deepest overlap with a collider; false without one.
bool FindOverlap(const btConvexShape& shape, const btTransform& at, const ColliderPart& part, Gap& deepest);
bool Overlap(const btConvexShape& shape, const btTransform& at, const ColliderPart& part);

} // namespace engine
