#include "engine/physics/SphereCollider.h"

#include <BulletCollision/CollisionShapes/btSphereShape.h>

namespace engine {

Collider::Form SphereCollider::MakeForm(Vec3 scale) const {
    Vec3 size = glm::abs(scale);
    return {new btSphereShape(radius * std::max({size.x, size.y, size.z})), centre};
}

} // namespace engine
