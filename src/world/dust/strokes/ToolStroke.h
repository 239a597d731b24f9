#pragma once
#include "Game.h"
#include "rules/records/StorageId.h"
#include "services/crew/PlayerId.h"
#include "world/dust/strokes/CrewStroke.h"

#include <functional>

/// A cleaning stroke as tools, vehicles and robots hand it in. Points are in the scene's world space.
struct ToolStroke {
    int source = 0;     ///< strokes of one source that continue each other are joined
    CrewStroke shape;   ///< with points in world space
    PlayerId inventory; ///< the player whose container takes the dust
    StorageId storage;  ///< a vehicle's or robot's storage that takes it instead; may be none
    PlayerId credit;    ///< the player who is credited with sections instead of the inventory's; may be none
    /// Called once, when it was worked off; may be none.
    std::function<void(int cells, double kilograms)> cleaned;

    /// The source of a robot's strokes, by its dock: apart from those of all players.
    static int OfRobot(StructureId dock) { return int(uint32_t(dock.value) * 7919 ^ 0x5B070000); }
};
