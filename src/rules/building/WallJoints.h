#pragma once
#include "rules/building/BuiltBase.h"

/// A piece that is added automatically where the ends of two, three or four walls meet at a deck's corner.
struct WallJoint {
    int corner = 0;                    ///< the number of the corner on the first wall's deck
    std::vector<StructureId> walls;    ///< the walls that meet; an empty id is the one that is being placed
    std::vector<StructureId> supports; ///< the decks of all walls that end there
    StructurePlan plan;
};

/// Finds all joints of the base or, with `support`, only those of walls on that deck. `pending` is a wall
/// that is being placed; it counts as well, and walls far from it are ignored.
std::vector<WallJoint> FindWallJoints(const BuiltBase& base, StructureId support = {},
                                      const StructurePlan* pending = nullptr);
