#pragma once
#include "Game.h"

#include "dust/masks/VaelCleanMask.h"

class VaelToolFootprint;

/// How much dust each cell of a chunk may keep under a tool's head: none inside its footprint, more and more
/// across the edge's width, all of it beyond.
class ToolBrush {
public:
    /// `edge` is the width of the soft edge in metres.
    ToolBrush(const ChunkCells& chunk, const VaelToolFootprint& footprint, float edge);

    /// The cells of the chunk that the brush may reach.
    const CellRect& Cells() const { return cells; }
    CellSpan RowOf(int y) const { return rows[size_t(y - cells.y0)].span; }
    /// Of cells that lie in their row's span.
    void Remaining(VaelCleanMask::Run run, uint8_t* remaining) const;

private:
    struct Row {
        CellSpan span;
        size_t first; ///< place of its cells in `bytes`
    };
    CellRect cells;
    std::vector<Row> rows;
    std::vector<uint8_t> bytes;
};
