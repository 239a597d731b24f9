#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <vector>

class VaelRobotVacuum;
class VaelWorld;

/// Somebody or something that moves: robots wait for it, or steer round it.
struct RobotMover {
    Vec3 position;
    float radius = 0;
    float low = 0;                          ///< from the world's centre to its lowest point
    const VaelRobotVacuum* robot = nullptr; ///< none: a player, a vehicle, a capsule
    bool immovable = false;

    /// Everything that moves and isn't a robot, at its place of this physics step.
    static void Find(std::vector<RobotMover>& found);
};
