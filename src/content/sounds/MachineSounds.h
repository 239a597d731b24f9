#pragma once
#include "content/sounds/Sound.h"

namespace sounds {

Sound Motor(); ///< a machine at work; made to repeat
Sound RobotHum();
Sound RobotDock();
Sound LaunchShot();

} // namespace sounds
