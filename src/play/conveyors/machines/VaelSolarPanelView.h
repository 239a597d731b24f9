#pragma once
#include "play/conveyors/machines/MovingPart.h"
#include "play/conveyors/machines/VaelProductionView.h"

/// A solar panel: its charge lights, and of the tracker the parts that follow the sun. On its model.
class VaelSolarPanelView final : public VaelProductionView {
    COMPONENT(VaelSolarPanelView, VaelProductionView);

public:
    // The model sets these
    Ref<Renderer> chargeLights;                       ///< know "_Level"
    float batteryKwh = 0;                             ///< that fills them; 0: it has no battery
    MovingPart head;                                  ///< turns towards the sun
    MovingPart array;                                 ///< tilts
    float restTilt = 35;                              ///< degrees
    MovingPart actuatorBarrel, actuatorRod;           ///< each points at the other
    Vec3 barrelRestDirection{0}, rodRestDirection{0}; ///< where they point at rest, in their parents' frames

private:
    void Rest() override;
    void Animate(const VaelProductionState& state, float seconds) override;
    void Track();
    static void PointAt(const MovingPart& half, const MovingPart& other, Vec3 restDirection);

    float yaw = 0, tilt = 0; ///< degrees
};
