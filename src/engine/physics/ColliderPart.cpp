#include "engine/physics/ColliderPart.h"
#include "engine/physics/BodyPart.h"

namespace engine {

btTransform ColliderPart::Pose() const {
    return SolidOfBody() ? carrier->rigid.getWorldTransform() * inCarrier : object.getWorldTransform();
}

} // namespace engine
