#pragma once
#include "play/conveyors/machines/MovingPart.h"
#include "play/conveyors/machines/VaelProductionView.h"

/// A solar panel: its charge lights and, on the tracker, the parts that follow the sun. On its model.
class VaelSolarPanelView final : public VaelProductionView {
    COMPONENT(VaelSolarPanelView, VaelProductionView);

public:
    // The model sets these
    Ref<Renderer> chargeLights; ///< a row of lamps for `SetLevel`
    float batteryKwh = 0;       ///< the charge at which all `chargeLights` are lit; 0 without a battery
    MovingPart head;            ///< turns towards the sun
    MovingPart array;           ///< on the head; tilts to face the sun
    float restTilt = 35;        ///< degrees from lying flat
    MovingPart actuatorBarrel, actuatorRod;           ///< each points at the other
    Vec3 barrelRestDirection{0}, rodRestDirection{0}; ///< where they point at rest, in their parents' frames

private:
    void Rest() override;
    void Animate(const VaelProductionState& state, float seconds) override;
    void Track();
    static void PointAt(const MovingPart& half, const MovingPart& other, Vec3 restDirection);

    float yaw = 0, tilt = 0; ///< degrees
};
