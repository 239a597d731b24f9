#include "dust/strokes/StrokeQueue.h"

#include <algorithm>

namespace {

constexpr float JoinDistance =
    0.01f;                          ///< metres between the end of a stroke and a segment that goes on from it
constexpr size_t MostSegments = 32; ///< in one stroke, so that no frame has to clean too much at once

} // namespace

void StrokeQueue::Add(QueuedStroke stroke) {
    auto last = std::find_if(strokes.rbegin(), strokes.rend(),
                             [&](auto& other) { return other.source == stroke.source; });
    const StrokeSegment& segment = stroke.path.front();
    if (last != strokes.rend() && last->SameTool(stroke) && last->path.size() < MostSegments &&
        Distance(last->path.back().to, segment.from) <= JoinDistance) {
        last->path.push_back(segment);
        last->completed = std::move(stroke.completed);
        return;
    }
    strokes.push_back(std::move(stroke));
}

QueuedStroke StrokeQueue::Take() {
    QueuedStroke stroke = std::move(strokes.front());
    strokes.pop_front();
    return stroke;
}
