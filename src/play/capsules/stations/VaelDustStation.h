#pragma once
#include "Game.h"
#include "engine/physics/Collider.h"
#include "engine/scene/SceneObject.h"

class VaelDepositIntake;
class VaelWorld;

/// Takes dust from players and vehicles at a station. What it took waits in its tray until it is sold at the
/// kiosk beside it.
class VaelDustStation final : public Component {
    COMPONENT(VaelDustStation);

public:
    Ref<VaelWorld> world;
    float interactionReach = 3.5f; ///< metres
    float depositSeconds = 0.65f;  ///< the hold that empties a container
    Ref<Collider> interactionCollider;
    Ref<VaelDepositIntake> intake;
};
