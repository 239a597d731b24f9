#pragma once
#include "Game.h"
#include "rules/records/StorageId.h"
#include "services/crew/PlayerId.h"
#include "world/dust/strokes/CrewStroke.h"

#include <functional>

/// A cleaning stroke as a tool, vehicle or robot passes it to `WorldStrokes`. Points are in the scene's world
/// space.
struct ToolStroke {
    int source = 0;     ///< strokes of one source that continue each other are joined
    CrewStroke shape;   ///< with points in world space
    PlayerId inventory; ///< the player whose container takes the dust
    StorageId storage;  ///< takes the dust instead, if set: a vehicle's, a robot's, or `CrewSink`
    PlayerId credit;    ///< the player credited with finished sections, if that isn't `inventory`
    /// Called once, with what the stroke cleaned. If a later stroke is joined to this one, this callback gets
    /// zeros, and the later stroke's gets the result of both. May be empty.
    std::function<void(int cells, double kilograms)> cleaned;
    /// Set by `WorldStrokes` if the container may get full: then the stroke isn't joined to others, and the
    /// crew hears of it only once it is cleaned.
    bool untold = false;

    /// The `source` of a robot's strokes, by its dock. It should differ from those of all players' tools.
    static int OfRobot(StructureId dock) { return int(uint32_t(dock.value) * 7919 ^ 0x5B070000); }
};
