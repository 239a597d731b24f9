#pragma once
#include "Game.h"

#include "dust/brush/StrokeSpans.h"
#include "dust/masks/VaelCleanMask.h"
#include "tools/footprint/VaelToolFootprint.h"

/// Says how much dust each cell of a chunk may keep under a tool's head: none inside its footprint, more and
/// more across the edge's width, all of it beyond.
class ToolBrush {
public:
    /// `edge` is the width of the soft edge in metres.
    ToolBrush(const ChunkCells& chunk, const VaelToolFootprint& footprint, float edge);

    const StrokeSpans& Spans() const { return spans; }
    void Remaining(VaelCleanMask::Run run, uint8_t* remaining) const;

private:
    void RemainingNearEdge(VaelCleanMask::Run run, uint8_t* remaining) const;

    const ChunkCells& chunk;
    const VaelToolFootprint& footprint;
    float edge;
    StrokeSpans spans;
};
