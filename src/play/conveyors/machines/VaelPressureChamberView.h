#pragma once
#include "play/conveyors/machines/MovingPart.h"
#include "play/conveyors/machines/VaelProductionView.h"

/// A pressure chamber at work: it presses dust into sand. On its model; lengths in metres.
class VaelPressureChamberView final : public VaelProductionView {
    COMPONENT(VaelPressureChamberView, VaelProductionView);

public:
    // The model sets the parts, `sightBottom` and `sightTop`. The others stay as written here.
    MovingPart needle, reliefCap, strokeIndicator, valveLever;
    Vec3 needleAxis{0, 0, 1}, reliefAxis{0, 1, 0}, strokeAxis{1, 0, 0}, leverAxis{0, 1, 0};
    float needleDegreesPerMpa = 0.675f, leverOpenDegrees = 90;
    float reliefTravel = 0.05f, strokeTravel = -0.1f;
    Ref<Renderer> intakeLights, outputLights, pressureLights; ///< rows of lamps for `SetLevel`
    Ref<Renderer> sightDust, sightSand;                       ///< sight glasses for `SetFill`
    float sightBottom = 1.183f, sightTop = 1.817f;
    Ref<Renderer> feedLight, statusRing, ventLight; ///< parts that `SetGlow` lights up

private:
    void Rest() override;
    void Animate(const VaelProductionState& state, float seconds) override;
    float HumLevel(const VaelProductionState& state) const override;
    void Pose(float lever, float relief, float stroke);
    void ShowStores(const VaelProductionState& state);

    float pressure = 0; ///< that the needle shows, MPa
    bool vents = false;
};
