#pragma once
#include "Game.h"
#include "engine/scene/Component.h"

/// Shows the aim ring in amber while a player with free hands looks at a capsule, or at a tray for dust. On
/// the player's object.
class CapsuleHud final : public Component {
    COMPONENT(CapsuleHud);

protected:
    void OnStart() override;
    void OnDestroyed() override;
};
