#pragma once
#include "engine/physics/Collider.h"

namespace engine {

/// A capsule along its object's up axis. The height includes both round ends; if it is less than twice the
/// radius, the capsule is a ball.
class CapsuleCollider final : public Collider {
    COMPONENT(CapsuleCollider, Collider);

public:
    CapsuleCollider(Vec3 centre = Vec3(0), float radius = 0.5f, float height = 2)
        : centre(centre), radius(radius), height(height) {}

    Vec3 Centre() const { return centre; }
    float Radius() const { return radius; }
    float Height() const { return height; }

protected:
    Form MakeForm(Vec3 scale) const override;

private:
    Vec3 centre;
    float radius, height;
};

} // namespace engine
