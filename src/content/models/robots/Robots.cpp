#include "content/models/robots/Robots.h"
#include "content/models/robots/RobotModels.h"

void RegisterRobots() {
    RegisterRobotVacuums();
    RegisterRobotDocks();
    RegisterBigSweeper();
}
