#pragma once
#include "Game.h"
#include "engine/physics/Body.h"

/// Two leaves that slide apart along x for whoever is in the trigger on its object.
class VaelWorkshopDoor final : public Component {
    COMPONENT(VaelWorkshopDoor);

public:
    Ref<Body> leftLeaf, rightLeaf;
    Vec3 leftClosed{-0.725f, 0, 0}, rightClosed{0.725f, 0, 0}; ///< in its own space
    float travel = 1.52f;                                      ///< metres, of each
    float openingSeconds = 0.45f, holdSeconds = 1.2f;
};
