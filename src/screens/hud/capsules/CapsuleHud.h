#pragma once
#include "Game.h"
#include "engine/scene/Component.h"

/// Colours the aim ring while the player looks at a capsule, or at a tray that takes their dust. On the
/// player's object.
class CapsuleHud final : public Component {
    COMPONENT(CapsuleHud);

protected:
    void OnStart() override;
    void OnDestroyed() override;
};
