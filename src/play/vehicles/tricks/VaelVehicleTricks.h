#pragma once
#include "engine/scene/SceneObject.h"
#include "rules/vehicles/VaelTrick.h"

/// Counts the turns in the air of a vehicle that this computer's player drives, and judges the landing. On
/// the same object as the vehicle.
class VaelVehicleTricks final : public Component {
    COMPONENT(VaelVehicleTricks);

public:
    void PhysicsStep();

private:
    enum class Phase : uint8_t { Ground, Air, Landing };
    void Fly();
    void Judge();

    Phase phase = Phase::Ground;
    VaelTrick trick;
    bool flew = false;
    int turns = 0;       ///< announced so far in this flight
    double landedAt = 0; ///< game time
};
