#pragma once
#include "engine/physics/ColliderPart.h"

#include <BulletCollision/CollisionShapes/btConvexShape.h>

// Tests one collider against a ray or a convex shape. Queries are built from these. Only meant for this
// folder.
namespace engine {

/// Where on its path a ray or a moving shape meets a collider: `fraction` is 0 at the start and 1 at the end.
/// Before the search, it says how much of the path to search.
struct Meeting {
    btScalar fraction = 1;
    btVector3 point{0, 0, 0}, normal{0, 0, 0};
    int triangle = -1;
};

/// Looks for the place where a ray first meets a collider. Returns true, and overwrites `nearest`, only if
/// that is nearer than `nearest` was.
bool MeetRay(const btVector3& from, const btVector3& to, const ColliderPart& part, Meeting& nearest);
/// Does the same for a shape that moves by `way`.
bool MeetShape(const btConvexShape& shape, const btTransform& from, const btVector3& way,
               const ColliderPart& part, Meeting& nearest);

/// The distance between a shape and a collider, negative when they overlap. The normal points from the
/// collider towards the shape.
struct Gap {
    btScalar distance = 0;
    btVector3 normal{0, 0, 0}, point{0, 0, 0}; ///< `FindGap` returns the point on `other`
};
bool FindGap(const btConvexShape& shape, const btTransform& at, const btConvexShape& other,
             const btTransform& otherAt, Gap& gap);
/// Finds the deepest overlap with a collider. Returns false if there is none.
bool FindOverlap(const btConvexShape& shape, const btTransform& at, const ColliderPart& part, Gap& deepest);
bool Overlap(const btConvexShape& shape, const btTransform& at, const ColliderPart& part);

} // namespace engine
