#pragma once
#include "Game.h"

#include "engine/tasks/Parallel.h"
#include "world/dust/strokes/ToolStroke.h"
#include <list>
#include <optional>
#include <vector>

/// A stroke that waits to be cleaned.
struct QueuedStroke {
    ToolStroke tool;              ///< its first piece, and what all pieces have in common
    std::vector<CrewStroke> more; ///< the pieces that joined it
};

/// The strokes that wait to be cleaned, oldest first. One that goes on where its tool's last one ended joins
/// it, so that a dragged tool has one place in the queue however slow the frames are. Each piece is still
/// cleaned as it was made: what remains on the ground doesn't depend on the frames.
class StrokeQueue {
public:
    static constexpr int MostStrokes = 4096;

    int Count() const { return int(strokes.size()); }
    /// Whether all of these can be added. Strokes that would join others count as well.
    bool HasRoom(int strokes) const { return Count() + strokes <= MostStrokes; }

    /// When the stroke joins another, its callback will be told of both; the other's is called now, with
    /// nothing.
    void Add(ToolStroke stroke);
    /// Takes out the oldest one that is wanted, if there is one.
    std::optional<QueuedStroke> Take(FunctionRef<bool(const ToolStroke& stroke)> wanted);

private:
    std::list<QueuedStroke> strokes;
};
