#pragma once
#include "engine/physics/Collider.h"
#include "engine/physics/CollisionShape.h"

namespace engine {

/// A baked shape: a convex hull, or triangles for what stands still or is moved by code. Triangles below a
/// body that moves freely don't collide.
class MeshCollider final : public Collider {
    COMPONENT(MeshCollider, Collider);

public:
    explicit MeshCollider(CollisionShape::Pointer shape = nullptr) : shape(std::move(shape)) {}

    const CollisionShape::Pointer& Shape() const { return shape; }
    /// Swaps the shape at once and wakes the bodies that lie there; none takes it away.
    void SetShape(CollisionShape::Pointer newShape);

protected:
    Form MakeForm(Vec3 scale) const override;

private:
    CollisionShape::Pointer shape;
};

} // namespace engine
