#pragma once
#include "Game.h"
#include "engine/ui/Sprite.h"

/// The white ring with which the player aims.
class VaelCircularCrosshair {
public:
    static const std::shared_ptr<const Sprite>& Ring();
};
