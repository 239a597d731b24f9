#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "rules/records/Ids.h"

/// A belt that a player would like to build: where it starts and ends, and what it joins there. Points are
/// relative to the world's centre.
struct BeltPlan {
    Vec3 start{0}, startDirection{0}; ///< the direction of travel
    Vec3 end{0}, endDirection{0};
    /// Which way is up for the belt at each end. If zero, it is the up direction of the machine there or,
    /// without a machine, away from the world's centre.
    Vec3 startUp{0}, endUp{0};
    StructureId startStructure, endStructure; ///< the machines at its ends
    BeltId startBelt, endBelt;                ///< the belt that it continues, and the one that it feeds
    bool startAtStation = false, endAtStation = false;
    BeltId replaces; ///< the belt whose place it takes
};
