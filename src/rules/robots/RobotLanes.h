#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "engine/tasks/Parallel.h"

#include <span>
#include <vector>

/// A straight line along which a robot cleans, on the flat map of its area.
struct RobotLane {
    Vec2 from, to;
    int row = 0; ///< the number of its row, from 1
};

/// Divides a hex into rows that the robot drives to and fro, and keeps the parts that have dust and no
/// obstacle. All lengths are in metres.
class RobotLanes {
public:
    static constexpr float RowGap = 0.75f;  ///< distance between rows, as a share of the cleaning width
    static constexpr float MergeGap = 2.5f; ///< a longer stretch of clean ground ends a lane

    using Question = FunctionRef<bool(Vec2 at)>;

    struct Wish {
        std::span<const Vec2> outline; ///< the hex
        Vec2 axis;                     ///< direction of the rows, of length 1
        Vec2 robot;                    ///< its position: the rows begin at the end of the hex nearer to it
        float width = 1.3f;            ///< of the strip that the robot cleans
        float halfLength = 0.65f;      ///< of the robot
        float overrun = 0.5f;          ///< how far a lane may continue past its dust
        float edgeRun = 0.3f;          ///< how far a lane may leave the outline; less than 0.3 counts as 0.3
        float step = 0.39f;            ///< between two places where the ground is checked
    };

    /// The direction of that side of a hex which is most nearly parallel to `way`.
    static Vec2 Axis(std::span<const Vec2> outline, Vec2 way);
    /// Returns the lanes in the order in which they are driven. `rows` receives the number of rows, including
    /// those without a lane.
    static std::vector<RobotLane> Plan(const Wish& wish, Question dusty, Question blocked, int& rows);
    /// Whether a lane still crosses dust.
    static bool Dusty(const RobotLane& lane, float width, float step, Question dusty);
};
