#include "world/dust/strokes/StrokeQueue.h"

#include <algorithm>
#include <utility>

namespace {

constexpr float JoinDistance = 0.01f; ///< the widest gap between strokes that are joined, in metres
constexpr size_t MostPieces = 32;     ///< in one stroke, so that no frame has to clean too much at once

bool SameTool(const ToolStroke& a, const ToolStroke& b) {
    return a.shape.width == b.shape.width && a.shape.depth == b.shape.depth && a.shape.edge == b.shape.edge &&
           a.inventory == b.inventory && a.storage == b.storage && a.credit == b.credit && !a.untold &&
           !b.untold && !a.shape.end && !b.shape.end;
}

} // namespace

void StrokeQueue::Add(ToolStroke stroke) {
    auto last = std::find_if(strokes.rbegin(), strokes.rend(), [&](const QueuedStroke& waiting) {
        return waiting.tool.source == stroke.source;
    });
    if (last != strokes.rend() && last->more.size() + 1 < MostPieces && SameTool(last->tool, stroke)) {
        const CrewStroke& end = last->more.empty() ? last->tool.shape : last->more.back();
        if (Distance(end.to, stroke.shape.from) <= JoinDistance) {
            last->more.push_back(stroke.shape);
            auto earlier = std::exchange(last->tool.cleaned, std::move(stroke.cleaned));
            if (earlier) earlier(0, 0);
            return;
        }
    }
    strokes.push_back({std::move(stroke), {}});
}

std::optional<QueuedStroke> StrokeQueue::Take(FunctionRef<bool(const ToolStroke&)> wanted) {
    for (auto i = strokes.begin(); i != strokes.end(); ++i) {
        if (!wanted(i->tool)) continue;
        QueuedStroke stroke = std::move(*i);
        strokes.erase(i);
        return stroke;
    }
    return {};
}
