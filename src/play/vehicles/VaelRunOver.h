#pragma once
#include "Game.h"

class VaelWalker;

/// What lies in a vehicle's way. The local player can always be asked for.
class VaelRunOver {
public:
    /// The walker of the player at this machine, once he stands in a world and sees it; none in the menus.
    static VaelWalker* LocalWalker();
};
