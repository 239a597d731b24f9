#pragma once
#include "engine/physics/CollisionShape.h"

#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>
#include <BulletCollision/CollisionShapes/btTriangleInfoMap.h>

#include <vector>

namespace engine {

/// What a baked shape holds. For this folder.
struct CollisionShape::Data {
    std::vector<Vec3> points;      ///< of the surface or the hull
    std::vector<uint32_t> corners; ///< three a triangle; none for a hull
    std::vector<Vec2> uvs;         ///< one a corner, or none
    Bounds box;

    // The triangles' tree and the angles between neighbours, which stop bodies from stumbling over inner
    // edges.
    btTriangleIndexVertexArray arrays;
    btTriangleInfoMap edges;
    std::unique_ptr<btBvhTriangleMeshShape> triangles;
};

} // namespace engine
