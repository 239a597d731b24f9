#pragma once
#include "Game.h"
#include "engine/physics/Body.h"

namespace engine {
struct Touch;
}

/// A door with two leaves, which slide apart along x while an astronaut is in the trigger on its object.
class VaelWorkshopDoor final : public Component {
    COMPONENT(VaelWorkshopDoor);

public:
    Ref<Body> leftLeaf, rightLeaf;
    Vec3 leftClosed{-0.725f, 0, 0}, rightClosed{0.725f, 0, 0}; ///< relative to the door
    float travel = 1.52f;                                      ///< metres that each leaf slides
    float openingSeconds = 0.45f, holdSeconds = 1.2f;

    float OpenAmount() const { return amount; } ///< 0 closed, 1 open

    void PhysicsStep();

private:
    void OnCreated() override;
    void OnEnabled() override;
    void Notice(const Touch& touch);

    double presence = -1e9; // game time when an astronaut was last in the trigger
    float amount = 0, placed = -1;
};
