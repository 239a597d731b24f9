#include "engine/physics/CapsuleCollider.h"

#include <BulletCollision/CollisionShapes/btCapsuleShape.h>

namespace engine {

Collider::Form CapsuleCollider::MakeForm(Vec3 scale) const {
    Vec3 size = glm::abs(scale);
    float round = radius * std::max(size.x, size.z);
    return {new btCapsuleShape(round, std::max(0.0f, height * size.y - 2 * round)), centre};
}

} // namespace engine
