#pragma once
#include "Game.h"

#include "engine/tasks/Parallel.h"
#include "rules/regions/VaelRegionState.h"
#include "world/dust/masks/ChunkCells.h"
#include <span>
#include <vector>

class VaelRegions;

/// Which mask cells round a place lie in finished regions, where no tool cleans any more. Regions have
/// straight borders on the cube's faces, so the part of a row inside a region follows from the borders,
/// without testing each cell.
class FinishedCells {
public:
    /// For a place where no region is finished.
    FinishedCells() = default;
    /// Finds all finished regions within `reach` metres of a direction.
    FinishedCells(const VaelRegions& regions, std::span<const VaelRegionState> states, Vec3 centre,
                  float reach, float radius);

    bool None() const { return finished.empty(); }

    /// Calls `visit` for each part of a row that lies in a finished region.
    void InRow(const ChunkCells& chunk, int y, CellSpan row, FunctionRef<void(CellSpan part)> visit) const;

private:
    /// The vector to the region's centre from a neighbour's: directions whose dot product with it is positive
    /// lie on the region's side of the border.
    using Border = DVec3;
    std::vector<std::vector<Border>> finished;
};
