#include "engine/physics/MeshCollider.h"
#include "engine/physics/CollisionShapeData.h"

#include <BulletCollision/CollisionShapes/btConvexHullShape.h>
#include <BulletCollision/CollisionShapes/btScaledBvhTriangleMeshShape.h>

namespace engine {

void MeshCollider::SetShape(CollisionShape::Pointer newShape) {
    if (newShape == shape) return;
    shape = std::move(newShape);
    Changed();
}

Collider::Form MeshCollider::MakeForm(Vec3 scale) const {
    if (!shape) return {};
    const CollisionShape::Data& baked = shape->Baked();
    if (!shape->Convex()) {
        return {new btScaledBvhTriangleMeshShape(baked.triangles.get(), btVector3(scale.x, scale.y, scale.z)),
                Vec3(0), shape};
    }
    auto* hull = new btConvexHullShape;
    for (Vec3 point : baked.points)
        hull->addPoint(btVector3(point.x, point.y, point.z) * btVector3(scale.x, scale.y, scale.z), false);
    hull->recalcLocalAabb();
    hull->setMargin(0.002); // metres, which the library adds outside the points
    return {hull, Vec3(0)};
}

} // namespace engine
