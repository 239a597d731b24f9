#pragma once
#include "Game.h"
#include "engine/physics/Collider.h"
#include "engine/scene/SceneObject.h"

namespace engine {
class Material;
class Renderer;
} // namespace engine
class VaelDepositIntakeDust;

/// The kiosk that sells a station's dust: a button, a screen with figures, lamps, and a mouth full of dust.
/// Vectors are in its own space.
class VaelDepositIntake final : public Component {
    COMPONENT(VaelDepositIntake);

public:
    static constexpr const char* Model = "Vael/DepositIntake/DepositIntake";

    Ref<SceneObject> button;
    Vec3 buttonPress{0}, buttonCentre{0}; ///< the way it sinks; the middle of its face
    float pressDepth = 0.014f;
    Vec3 mouthCentre{0};
    Vec3 screenOrigin{0}, screenU{0}, screenV{0}, screenNormal{0}; ///< lower left corner, width, height
    float figuresLeft = 0, figuresRight = 1;                       ///< shares of the screen's width
    float kilogramsBaseline = 0.4f, moneyBaseline = 0.8f;          ///< shares of its height, from the top
    float digitHeight = 0.25f;                                     ///< the same
    Ref<Renderer> screen;
    std::shared_ptr<Material> statusLamps, mouthLights;
    Vec3 depositPoint{0}; ///< where the station's receiver is
    Ref<Collider> mouthCollider;
    Ref<VaelDepositIntakeDust> dust;
};
