#pragma once
#include "Game.h"

#include "world/dust/masks/VaelCleanMask.h"
#include <vector>

class VaelToolFootprint;

/// How much dust each cell of a chunk may keep under a tool's head: none inside its footprint, more and more
/// across the edge's width, all of it beyond. Works in the chunk's grid, where the footprint's sides are
/// straight as well, so only the few cells near them must be measured.
class ToolBrush {
public:
    /// `edge` is the width of the soft edge in metres.
    ToolBrush(const ChunkCells& chunk, const VaelToolFootprint& footprint, float edge);

    /// The cells of the chunk that the brush may reach.
    const CellRect& Cells() const { return cells; }
    /// Lowers a run of these cells to what they may keep. `dust` needs room for `Together` more cells behind
    /// the run.
    void Lower(VaelCleanMask::Run run, uint8_t* dust) const;

    /// How many cells are measured at once; that takes hardly longer than measuring one.
    static constexpr int Together = 8;

private:
    /// A distance in metres along one direction on the ground. It changes by a fixed amount from column to
    /// column, and by another from row to row.
    struct Metres {
        double atOrigin, perColumn, perRow;
        double At(int column, int row) const { return atOrigin + column * perColumn + row * perRow; }
    };
    /// A straight line across the grid. In each row it keeps the columns up to the line, or those from the
    /// line on.
    struct Border {
        double column, perRow;
        bool last;
        /// Keeps the cells where `length` is at most `most` metres.
        Border(const Metres& length, double most);
    };
    /// One side of a `VaelToolFootprint::Hull`, with the lengths by which a cell lies outside of it, before
    /// its start and after its end.
    struct Side {
        Metres out, before, after;
        Border line;      ///< keeps the cells on its inner side
        Border around[3]; ///< together, they keep the cells nearest to this side or its start
        CellRect near;    ///< a rectangle round those cells
    };
    using Hull = std::vector<Side>;

    std::vector<Hull> hulls;
    float edge, corner;
    CellRect cells;
};
