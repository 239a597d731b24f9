#pragma once
#include "Game.h"

#include "dust/masks/VaelCleanMask.h"
#include <vector>

class VaelToolFootprint;

/// How much dust each cell of a chunk may keep under a tool's head: none inside its footprint, more and more
/// across the edge's width, all of it beyond. Works in the chunk's grid, where the footprint's sides are
/// straight too, so that a row asks only for the few cells near them.
class ToolBrush {
public:
    /// `edge` is the width of the soft edge in metres.
    ToolBrush(const ChunkCells& chunk, const VaelToolFootprint& footprint, float edge);

    /// The cells of the chunk that the brush may reach.
    const CellRect& Cells() const { return cells; }
    /// Lowers a run of these cells to what they may keep.
    void Lower(VaelCleanMask::Run run, uint8_t* dust) const;

private:
    /// Metres in one direction of the ground: they grow evenly with the cells.
    struct Metres {
        double atOrigin, perColumn, perRow;
        double At(int column, int row) const { return atOrigin + column * perColumn + row * perRow; }
    };
    /// One side of a hull: how far a cell lies outside of it, before its start and after its end.
    struct Side {
        Metres out, before, after;
        int firstRow, lastRow; ///< that have cells near it
    };
    using Hull = std::vector<Side>;

    /// Columns of a row that are left after some cuts.
    struct Columns {
        double first, last;
        void Keep(const Metres& length, int row, double least, double most);
        CellSpan Whole() const { return {-FloorToInt(-first), FloorToInt(last)}; }
    };

    std::vector<Hull> hulls;
    float edge, corner;
    CellRect cells;
};
