#pragma once
#include "engine/physics/Collider.h"

namespace engine {

/// A ball. If its object's scale is uneven, the largest axis counts.
class SphereCollider final : public Collider {
    COMPONENT(SphereCollider, Collider);

public:
    SphereCollider(Vec3 centre = Vec3(0), float radius = 0.5f) : centre(centre), radius(radius) {}

    Vec3 Centre() const { return centre; }
    float Radius() const { return radius; }

protected:
    Form MakeForm(Vec3 scale) const override;

private:
    Vec3 centre;
    float radius;
};

} // namespace engine
