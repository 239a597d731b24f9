#pragma once
#include "engine/physics/CollisionShape.h"

#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>
#include <BulletCollision/CollisionShapes/btTriangleInfoMap.h>

#include <vector>

namespace engine {

/// The contents of a baked shape. Only meant for this folder.
struct CollisionShape::Data {
    std::vector<Vec3> points;      ///< of the surface or the hull
    std::vector<uint32_t> corners; ///< indices of points, three per triangle; none for a hull
    std::vector<Vec2> uvs;         ///< one per corner, or none
    Bounds box;

    // What the library reads: the triangles, the angles between neighbouring ones, and a search tree. Without
    // the angles, bodies that slide over the mesh would trip over the edges between its triangles.
    btTriangleIndexVertexArray arrays;
    btTriangleInfoMap edges;
    std::unique_ptr<btBvhTriangleMeshShape> triangles;
};

} // namespace engine
