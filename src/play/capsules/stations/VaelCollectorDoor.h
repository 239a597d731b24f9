#pragma once
#include "Game.h"
#include "engine/physics/Body.h"

#include <vector>

/// A sliding door that opens for whoever stands in its trigger, the collider on its own object.
class VaelCollectorDoor final : public Component {
    COMPONENT(VaelCollectorDoor);

public:
    std::vector<Ref<Body>> leaves;
    std::vector<Vec3> closedPositions, openPositions; ///< of each leaf, in the frame's space
    Ref<SceneObject> frame;
    float openingSeconds = 0.55f;

    float OpenAmount() const { return amount; } ///< 0 closed, 1 open

    /// Whether a touch is that of a player in the trigger: this computer's player, or a crewmate.
    static bool MeansSomebody(const Touch& touch);

    void PhysicsStep();

private:
    void OnCreated() override;

    double presence = -1e9; // game time at which somebody was last there
    float amount = 0, placed = -1;
};
