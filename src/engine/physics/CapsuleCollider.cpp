#include "engine/physics/CapsuleCollider.h"

#include <BulletCollision/CollisionShapes/btCapsuleShape.h>

namespace engine {

void CapsuleCollider::SetCapsule(Vec3 newCentre, float newRadius, float newHeight) {
    if (newCentre == centre && newRadius == radius && newHeight == height) return;
    centre = newCentre, radius = newRadius, height = newHeight;
    Changed();
}

Collider::Form CapsuleCollider::MakeForm(Vec3 scale) const {
    Vec3 size = glm::abs(scale);
    float round = radius * std::max(size.x, size.z);
    return {new btCapsuleShape(round, std::max(0.0f, height * size.y - 2 * round)), centre};
}

} // namespace engine
