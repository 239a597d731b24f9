#pragma once
#include "Game.h"

#include "dust/strokes/QueuedStroke.h"
#include <deque>

/// The strokes that wait to be cleaned, oldest first. A segment that goes on where its tool's last one ended
/// joins that stroke, so that a dragged tool has one place in the queue however slow the frames are. Each
/// segment is still cleaned as it was made: what remains on the ground doesn't depend on the frames.
class StrokeQueue {
public:
    static constexpr int MostStrokes = 4096;

    int Count() const { return int(strokes.size()); }
    /// Whether all of these can be added. Segments that would join others count as well.
    bool HasRoom(int more) const { return Count() + more <= MostStrokes; }

    /// Adds a stroke of one segment. When it joins another, only its own callback stays, and is told of both.
    void Add(QueuedStroke stroke);
    void PutBack(QueuedStroke stroke) { strokes.push_back(std::move(stroke)); }
    /// The oldest one; there must be one.
    QueuedStroke Take();

private:
    std::deque<QueuedStroke> strokes;
};
