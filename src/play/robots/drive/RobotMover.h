#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <vector>

class VaelRobotVacuum;
class VaelWorld;

/// Something that moves, such as a player or another robot. Robots wait for it or steer round it.
struct RobotMover {
    Vec3 position;
    float radius = 0;
    /// Metres from the world's centre to the lowest point of what moves; 0 for a robot.
    float low = 0;
    const VaelRobotVacuum* robot = nullptr; ///< null if it isn't a robot
    bool immovable = false;

    /// Finds everything that moves, except robots and parts of structures, where it is in this physics step.
    static void Find(std::vector<RobotMover>& found);
};
