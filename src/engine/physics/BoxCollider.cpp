#include "engine/physics/BoxCollider.h"

#include <BulletCollision/CollisionShapes/btBoxShape.h>

namespace engine {

void BoxCollider::SetBox(Vec3 newCentre, Vec3 newSize) {
    if (newCentre == centre && newSize == size) return;
    centre = newCentre;
    size = newSize;
    Changed();
}

Collider::Form BoxCollider::MakeForm(Vec3 scale) const {
    Vec3 half = glm::max(glm::abs(size * scale) * 0.5f, Vec3(0.0005f)); // a flat box becomes 1 mm thick
    auto* box = new btBoxShape(btVector3(half.x, half.y, half.z));
    box->setMargin(std::min(box->getMargin(), btScalar(0.005))); // metres: how far corners are rounded
    return {box, centre};
}

} // namespace engine
