#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <memory>
#include <string>

namespace engine {
class Material;
}

/// On each piece of the suit gear's model: which bone of an astronaut it goes on, and how it lies there.
class VaelSuitGearPiece final : public Component {
    COMPONENT(VaelSuitGearPiece);

public:
    std::string bone;
    Vec3 localPosition{0};
    Quat localRotation{1, 0, 0, 0};
    Vec3 localScale{1};
    std::shared_ptr<Material> lit, dark; ///< a lamp's materials when on and off; none for other pieces
};
