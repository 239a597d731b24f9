#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "rules/records/Ids.h"

/// A belt that somebody would like to build: where it starts and ends, and what it joins there. Points are
/// relative to the world's centre.
struct BeltPlan {
    Vec3 start{0}, startDirection{0}; ///< the way that things travel
    Vec3 end{0}, endDirection{0};
    Vec3 startUp{0}, endUp{0};                ///< zero: that of the machine whose port is there
    StructureId startStructure, endStructure; ///< the machines at its ends
    BeltId startBelt, endBelt;                ///< the one that it goes on from, and the one that it feeds
    bool startAtStation = false, endAtStation = false;
    BeltId replaces; ///< that it is cut from
};
