#pragma once
#include "rules/building/BuiltBase.h"

/// A piece that is added automatically where the ends of two, three or four walls meet at a deck's corner.
struct WallJoint {
    int corner = 0;                    ///< of the first wall's deck
    std::vector<StructureId> walls;    ///< those that meet; none is the one that is being placed
    std::vector<StructureId> supports; ///< of all of them
    StructurePlan plan;
};

/// All joints of the base, or those at corners that walls of one deck take part in. A wall that is being
/// placed may be counted in.
std::vector<WallJoint> FindWallJoints(const BuiltBase& base, StructureId support = {},
                                      const StructurePlan* pending = nullptr);
