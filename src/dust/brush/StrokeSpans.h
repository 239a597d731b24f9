#pragma once
#include "Game.h"

#include "dust/masks/ChunkCells.h"
#include <vector>

class VaelToolFootprint;

/// The cells of one chunk on which a tool's footprint lies, row by row, so that nobody looks at the others.
class StrokeSpans {
public:
    /// Takes in all cells within `reach` metres of the footprint, and `more` cells beyond them.
    StrokeSpans(const ChunkCells& chunk, const VaelToolFootprint& footprint, float reach, int more);

    CellSpan RowOf(int y) const;
    /// Cells of the row that lie inside the footprint. There may be a few more near its edges.
    CellSpan InsideOf(int y) const;
    /// The cells of all rows together; some may lie outside the chunk.
    CellRect Extent() const { return extent; }

private:
    /// One side of a hull in the chunk's grid: cells with x · normalX + y · normalY ≤ offset lie inside.
    struct Edge {
        double normalX, normalY, offset;
    };
    /// Where a row crosses a hull that was made larger by so many cells.
    CellSpan Cross(const std::vector<Edge>& hull, double grow, int y) const;

    std::vector<std::vector<Edge>> hulls;
    double grow;
    CellRect extent;
};
