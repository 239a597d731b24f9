#pragma once
#include "engine/physics/Collider.h"
#include "engine/physics/CollisionShape.h"

namespace engine {

/// A collider with a baked shape: a convex hull, or triangles for an object that stands still or is moved by
/// code. Triangles that belong to a freely moving body don't collide.
class MeshCollider final : public Collider {
    COMPONENT(MeshCollider, Collider);

public:
    explicit MeshCollider(CollisionShape::Pointer shape = nullptr) : shape(std::move(shape)) {}

    const CollisionShape::Pointer& Shape() const { return shape; }
    /// Replaces the shape, and wakes the bodies that lie there. Null takes it away.
    void SetShape(CollisionShape::Pointer newShape);

protected:
    Form MakeForm(Vec3 scale) const override;

private:
    CollisionShape::Pointer shape;
};

} // namespace engine
