#include "rules/robots/RobotLanes.h"
#include "engine/maths/Scalar.h"

#include <limits>

namespace {

/// Where a row is checked, in cleaning widths to the side of its middle.
constexpr std::array Across{-0.45f, -0.22f, 0.0f, 0.22f, 0.45f};
/// A share of the cleaning width: only points nearer than this to the row's middle are checked for obstacles.
constexpr float Body = 0.3f;
constexpr float Clearance = 0.2f;   ///< metres between the robot and an obstacle
constexpr float ShortestRun = 0.2f; ///< metres; a shorter stretch before an obstacle is left out
constexpr float BesideHex = 0.301f; ///< metres beyond the outline in which dust still counts
constexpr float Never = std::numeric_limits<float>::infinity();

struct Span {
    float from = Never, to = -Never;
    void Add(float x) {
        from = std::min(from, x);
        to = std::max(to, x);
    }
};

/// Where a row crosses the hex; empty when it doesn't.
Span RowSpan(std::span<const Vec2> polygon, float v) {
    Span span;
    for (size_t i = 0; i < polygon.size(); i++) {
        Vec2 a = polygon[i], b = polygon[(i + 1) % polygon.size()];
        if ((a.y < v && b.y < v) || (a.y > v && b.y > v) || Approximately(a.y, b.y)) continue;
        span.Add(a.x + (v - a.y) * (b.x - a.x) / (b.y - a.y));
    }
    return span;
}

/// Coordinates with the hex's middle at 0 and its rows along x. `In` converts a point to them, `Out` converts
/// it back.
struct Frame {
    Vec2 middle{0}, axis;
    Vec2 In(Vec2 at) const {
        at -= middle;
        return {Dot(at, axis), axis.x * at.y - axis.y * at.x};
    }
    Vec2 Out(Vec2 at) const { return middle + axis * at.x + Vec2(-axis.y, axis.x) * at.y; }
};

std::vector<float> RowsOf(float low, float high, float width) {
    std::vector<float> rows;
    float bottom = low + 0.4f * width, top = high - 0.4f * width;
    for (float v = bottom; v < top + 0.001f; v += RobotLanes::RowGap * width) rows.push_back(v);
    if (rows.empty() || rows.back() < top - 0.05f) rows.push_back(top);
    return rows;
}

/// The dusty stretches of one row, without those that are blocked.
std::vector<Span> RunsOf(const RobotLanes::Wish& wish, const Frame& frame, Span hex, float v,
                         RobotLanes::Question dusty, RobotLanes::Question blocked) {
    std::vector<Span> runs;
    float edge = std::max(0.3f, wish.edgeRun), low = hex.from - edge, high = hex.to + edge;
    float free = -Never, start = 0, lastDust = 0;
    bool open = false;
    for (float u = low; u <= high + 0.001f; u += wish.step) {
        bool stands = false, dust = false, inside = u >= hex.from - BesideHex && u <= hex.to + BesideHex;
        for (float offset : Across) {
            Vec2 at = frame.Out({u, v + wish.width * offset});
            stands |= std::abs(offset) < Body && blocked(at);
            dust |= inside && dusty(at);
        }
        if (stands) {
            float end = std::min(lastDust + wish.overrun, u - wish.halfLength - Clearance);
            if (open && end > start + ShortestRun) runs.push_back({start, end});
            free = u + wish.halfLength + Clearance;
            open = false;
        } else if (dust) {
            if (!open) start = std::max({u - wish.overrun, low, free});
            open = true;
            lastDust = u;
        } else if (open && u - lastDust > RobotLanes::MergeGap) {
            runs.push_back({start, std::min(lastDust + wish.overrun, high)});
            open = false;
        }
    }
    if (open) runs.push_back({start, std::min(lastDust + wish.overrun, high)});
    return runs;
}

} // namespace

Vec2 RobotLanes::Axis(std::span<const Vec2> outline, Vec2 way) {
    Vec2 best{1, 0};
    float most = -1;
    for (size_t i = 0; i < outline.size(); i++) {
        Vec2 side = Normalize(outline[(i + 1) % outline.size()] - outline[i]);
        float along = Dot(side, way);
        if (std::abs(along) > most) {
            most = std::abs(along);
            best = along < 0 ? -side : side;
        }
    }
    return best;
}

std::vector<RobotLane> RobotLanes::Plan(const Wish& wish, Question dusty, Question blocked, int& rows) {
    Frame frame{.axis = wish.axis};
    for (Vec2 corner : wish.outline) frame.middle += corner / float(wish.outline.size());
    std::vector<Vec2> hex;
    Span height;
    for (Vec2 corner : wish.outline) {
        hex.push_back(frame.In(corner));
        height.Add(hex.back().y);
    }
    std::vector<float> all = RowsOf(height.from, height.to, wish.width);
    Vec2 robot = frame.In(wish.robot);
    if (std::abs(robot.y - height.to) < std::abs(robot.y - height.from)) std::ranges::reverse(all);

    std::vector<RobotLane> lanes;
    bool forward = robot.x < 0;
    rows = 0;
    for (float v : all) {
        rows++;
        Span span;
        for (float offset : {-0.45f, 0.0f, 0.45f}) {
            Span cut = RowSpan(hex, v + wish.width * offset);
            span.from = std::min(span.from, cut.from);
            span.to = std::max(span.to, cut.to);
        }
        if (span.from > span.to) continue;
        std::vector<Span> runs = RunsOf(wish, frame, span, v, dusty, blocked);
        if (runs.empty()) continue;
        if (!forward) std::ranges::reverse(runs);
        for (Span run : runs) {
            if (!forward) std::swap(run.from, run.to);
            lanes.push_back({frame.Out({run.from, v}), frame.Out({run.to, v}), rows});
        }
        forward = !forward;
    }
    return lanes;
}

bool RobotLanes::Dusty(const RobotLane& lane, float width, float step, Question dusty) {
    Vec2 way = lane.to - lane.from, along = Normalize(way), side(-along.y, along.x);
    int count = std::max(2, int(std::ceil(Length(way) / step)));
    for (int i = 0; i <= count; i++) {
        for (float offset : Across) {
            if (dusty(lane.from + way * (float(i) / float(count)) + side * (offset * width))) return true;
        }
    }
    return false;
}
