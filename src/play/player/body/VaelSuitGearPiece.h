#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <memory>
#include <string>

namespace engine {
class Material;
}

/// Sits on each piece of the suit gear's model, and says which of an astronaut's bones carries the piece, and
/// where.
class VaelSuitGearPiece final : public Component {
    COMPONENT(VaelSuitGearPiece);

public:
    std::string bone;
    Vec3 localPosition{0};
    Quat localRotation{1, 0, 0, 0};
    Vec3 localScale{1};
    std::shared_ptr<Material> lit, dark; ///< a lamp's materials while on and off; null for other pieces
};
