#pragma once
#include "Game.h"
#include "engine/scene/Component.h"

/// Shows below the middle of the picture what the player can do now, one card to a key. On the player's
/// object.
class PromptCards final : public Component {
    COMPONENT(PromptCards);

public:
    void LateUpdate() {}
};
