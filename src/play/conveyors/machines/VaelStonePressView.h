#pragma once
#include "engine/graphics/Light.h"
#include "play/conveyors/machines/MovingPart.h"
#include "play/conveyors/machines/VaelProductionView.h"

/// A stone press at work: it fires dust and sand in its kiln, pours a block, presses it and pushes it out. On
/// its model; lengths in metres.
class VaelStonePressView final : public VaelProductionView {
    COMPONENT(VaelStonePressView, VaelProductionView);

public:
    // The model sets the parts, `ramStroke`, `sightBottom` and `sightTop`. The others stay as written here.
    MovingPart drum, pinion, mould, ram, pour, splash;
    std::vector<MovingPart> tyreRollers, bedRollers;
    Vec3 drumAxis{1, 0, 0}, bedAxis{0, 0, 1};
    float tyreRatio = 4.79f, pinionRatio = 3.43f, bedRollerRadius = 0.035f;
    float mouldLift = 0.45f, ramStroke = 0.47f;
    MovingPart block;
    Ref<Renderer> blockRenderer;
    float blockHeight = 0.28f, blockTravel = 0.9f, blockBottom = 0.848f, splashRestHeight = 1.017f;
    Ref<SceneObject> emberTemplate; ///< stays hidden; copies of it fly as embers
    Ref<Light> pourLight;
    float pourLightIntensity = 6;
    Ref<Renderer> dustTowerLights, sandTowerLights; ///< rows of lamps for `SetLevel`
    Ref<Renderer> sightDust, sightSand;             ///< sight glasses for `SetFill`
    float sightBottom = 1.233f, sightTop = 1.867f;
    Ref<Renderer> kilnGlow, hotBand, cycleLight; ///< parts that `SetGlow` lights up

private:
    struct Ember {
        MovingPart part;
        Vec3 place{0}, velocity{0};
        float life = 0; ///< seconds that are left
    };
    void Rest() override;
    void Animate(const VaelProductionState& state, float seconds) override;
    float HumLevel(const VaelProductionState& state) const override;
    void TurnDrum(const VaelProductionState& state, float seconds);
    void MakeBlock(float progress, float filled);
    void ThrowEmbers(float seconds, bool more, float filled);
    void ShowStores(const VaelProductionState& state);

    float drumAngle = 0, drumSpeed = 0, bedAngle = 0; ///< degrees; the speed is per second
    std::vector<Ember> embers;
    double nextEmber = 0;
};
