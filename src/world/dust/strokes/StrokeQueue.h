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

/// The strokes that wait to be cleaned, oldest first. A stroke that begins where the last one of its tool
/// ended is joined to that one, so that a dragged tool doesn't fill the queue when frames are slow. The
/// pieces are still cleaned one by one, so the result doesn't depend on the frame rate.
class StrokeQueue {
public:
    static constexpr int MostStrokes = 4096;

    int Count() const { return int(strokes.size()); }
    const std::list<QueuedStroke>& All() const { return strokes; }
    /// Whether this many strokes can be added. Those that would be joined to others count as well.
    bool HasRoom(int strokes) const { return Count() + strokes <= MostStrokes; }

    /// If the stroke is joined to an earlier one, its callback gets the result of both, and the earlier one's
    /// is called at once with zeros.
    void Add(ToolStroke stroke);
    /// Removes and returns the oldest stroke that `wanted` accepts, if there is one.
    std::optional<QueuedStroke> Take(FunctionRef<bool(const ToolStroke& stroke)> wanted);

private:
    std::list<QueuedStroke> strokes;
};
