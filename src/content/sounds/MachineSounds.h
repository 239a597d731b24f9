#pragma once
#include "content/sounds/Sound.h"

namespace sounds {

Sound Motor(); ///< a machine at work; repeats
Sound RobotHum();
Sound RobotDock();
Sound LaunchShot();

} // namespace sounds
