#pragma once
#include "Game.h"

#include "world/dust/masks/VaelCleanMask.h"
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
    /// Lowers a run of these cells to what they may keep. Needs room for `Together` more behind the last one.
    void Lower(VaelCleanMask::Run run, uint8_t* dust) const;

    /// Cells that are measured at once, which takes little longer than one.
    static constexpr int Together = 8;

private:
    /// Metres in one direction of the ground: they grow evenly with the cells.
    struct Metres {
        double atOrigin, perColumn, perRow;
        double At(int column, int row) const { return atOrigin + column * perColumn + row * perRow; }
    };
    /// A line across the grid: of each row it keeps the columns up to it, or those from it on.
    struct Border {
        double column, perRow;
        bool last;
        /// Where a length is at most `most` metres.
        Border(const Metres& length, double most);
    };
    /// One side of a hull, with the lengths by which a cell lies outside of it, before its start and after
    /// its end.
    struct Side {
        Metres out, before, after;
        Border line;      ///< the hull's cells are all inside of it
        Border around[3]; ///< inside of these lie the cells that are nearest to this side or its start
        CellRect near;    ///< and in here
    };
    using Hull = std::vector<Side>;

    std::vector<Hull> hulls;
    float edge, corner;
    CellRect cells;
};
