#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "engine/tasks/Parallel.h"

#include <optional>
#include <vector>

/// Finds a robot's way round what stands in its area, on a grid, looking only at the cells that it comes to.
/// Metres on the flat map of the area.
class RobotWays {
public:
    static constexpr float Cell = 0.4f;

    /// Whether a robot's middle can't be there.
    using Taken = FunctionRef<bool(Vec2 at)>;

    /// The corners of the way, without its beginning and with its end; none when there is no way. A beginning
    /// or end that is taken moves to the nearest place that is free.
    std::vector<Vec2> Find(Vec2 from, Vec2 to, Taken taken);

    static bool Straight(Vec2 from, Vec2 to, Taken taken);
    /// The nearest free place; none within some metres.
    static std::optional<Vec2> Free(Vec2 at, Taken taken);

private:
    struct Node {
        float way = 0; ///< metres from the beginning
        int16_t before = -1;
        enum State : uint8_t { Unknown, Seen, Closed, Blocked } state = Unknown;
    };
    std::vector<Vec2> Search(Vec2 begin, Vec2 end, Taken taken);
    void LookRound(int cell, int last, Vec2 end, Taken taken);
    int CellAt(Vec2 at) const;
    Vec2 PlaceOf(int cell) const;

    // The grid, used again
    Vec2 low{0};
    int width = 0, height = 0;
    std::vector<Node> nodes;
    std::vector<std::pair<float, int>> open;
};
