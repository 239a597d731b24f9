#pragma once
#include "Game.h"
#include "world/dust/strokes/CrewStroke.h"

#include <functional>
#include <string>

/// A cleaning stroke as tools, vehicles and robots hand it in. Points are in the scene's world space.
struct ToolStroke {
    int source = 0;        ///< strokes of one source that continue each other are joined
    CrewStroke shape;      ///< with points in world space
    std::string inventory; ///< the player whose container takes the dust
    std::string storage;   ///< a vehicle's or robot's storage that takes it instead; may be empty
    std::string credit; ///< the player who is credited with sections instead of the inventory's; may be empty
    std::function<void(int cells, double kilograms)>
        cleaned; ///< called once, when it was worked off; may be none
};
