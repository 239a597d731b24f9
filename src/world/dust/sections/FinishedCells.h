#pragma once
#include "Game.h"

#include "engine/tasks/Parallel.h"
#include "rules/regions/VaelRegionState.h"
#include "world/dust/masks/ChunkCells.h"
#include <span>
#include <vector>

class VaelRegions;

/// Which mask cells round a place lie in finished regions, where no tool cleans any more. Regions have
/// straight borders on the cube's faces, so that a row of cells is told apart by its ends instead of cell by
/// cell.
class FinishedCells {
public:
    /// No region is finished.
    FinishedCells() = default;
    /// Knows all finished regions within `reach` metres of a direction.
    FinishedCells(const VaelRegions& regions, std::span<const VaelRegionState> states, Vec3 centre,
                  float reach, float radius);

    bool None() const { return finished.empty(); }

    /// Calls `visit` for each part of a row that lies in a finished region.
    void InRow(const ChunkCells& chunk, int y, CellSpan row, FunctionRef<void(CellSpan part)> visit) const;

private:
    /// Towards the region and away from one of its neighbours: directions with a positive product lie on its
    /// side.
    using Border = DVec3;
    std::vector<std::vector<Border>> finished;
};
