#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "engine/tasks/Parallel.h"

#include <span>
#include <vector>

/// A straight way on which a robot cleans, on the flat map of its area.
struct RobotLane {
    Vec2 from, to;
    int row = 0; ///< from 1
};

/// Cuts a hex into rows that are driven to and fro, where there is dust and nothing stands. All in metres.
class RobotLanes {
public:
    static constexpr float RowGap = 0.75f;  ///< of the cleaning width, between rows
    static constexpr float MergeGap = 2.5f; ///< clean ground that parts two lanes

    using Question = FunctionRef<bool(Vec2 at)>;

    struct Wish {
        std::span<const Vec2> outline; ///< the hex
        Vec2 axis;                     ///< along which the rows run, 1 long
        Vec2 robot;                    ///< where it is: it begins at the nearest side
        float width = 1.3f;            ///< that it cleans
        float halfLength = 0.65f;
        float overrun = 0.5f; ///< past the last dust
        float edgeRun = 0.3f; ///< past the outline
        float step = 0.39f;   ///< between two looks at the ground
    };

    /// The side of a hex that is most in line with a way, pointing along it.
    static Vec2 Axis(std::span<const Vec2> outline, Vec2 way);
    /// In the order in which they are driven. `rows` is how many there are, also those without a lane.
    static std::vector<RobotLane> Plan(const Wish& wish, Question dusty, Question blocked, int& rows);
    /// Whether a lane still crosses dust.
    static bool Dusty(const RobotLane& lane, float width, float step, Question dusty);
};
