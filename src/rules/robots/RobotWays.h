#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "engine/tasks/Parallel.h"

#include <optional>
#include <vector>

/// Finds a path for a robot round the obstacles in its area. The search uses a grid, and checks only those
/// cells that it reaches. Positions are metres on the flat map of the area.
class RobotWays {
public:
    static constexpr float Cell = 0.4f;

    /// Whether something prevents the robot's centre from being there.
    using Taken = FunctionRef<bool(Vec2 at)>;

    /// Returns the corners of the path, without `from` but with its end; empty if there is no path. If `from`
    /// or `to` is taken, a free place close to it is the first or last corner.
    std::vector<Vec2> Find(Vec2 from, Vec2 to, Taken taken);

    /// Whether a robot can drive straight from one point to the other.
    static bool Straight(Vec2 from, Vec2 to, Taken taken);
    /// Returns the place itself or, if it is taken, a free one close to it. Empty if it finds none within a
    /// few metres.
    static std::optional<Vec2> Free(Vec2 at, Taken taken);

private:
    struct Node {
        float way = 0;       ///< metres from the beginning of the path
        int16_t before = -1; ///< direction of the step that led here, as an index in `Aside`
        enum State : uint8_t { Unknown, Seen, Closed, Blocked } state = Unknown;
    };
    std::vector<Vec2> Search(Vec2 begin, Vec2 end, Taken taken);
    void LookRound(int cell, int last, Vec2 end, Taken taken);
    int CellAt(Vec2 at) const;
    Vec2 PlaceOf(int cell) const;

    // The grid, kept to use its memory again
    Vec2 low{0};
    int width = 0, height = 0;
    std::vector<Node> nodes;
    std::vector<std::pair<float, int>> open;
};
