#pragma once
#include "engine/scene/SceneObject.h"
#include "rules/vehicles/VaelTrick.h"

/// Watches a vehicle that the player at this machine drives off ramps and rims: it counts its turns, and
/// judges the landing. Beside the vehicle.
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
    int turns = 0;       ///< announced so far
    double landedAt = 0; ///< game time
};
