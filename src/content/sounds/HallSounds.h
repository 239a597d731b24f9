#pragma once
#include "content/sounds/Sound.h"

namespace sounds {

Sound ChessPlace();
Sound ChessCapture();
Sound ChessCheck();
Sound HockeyHit();
Sound HockeyWall();
Sound HockeyGoal();
Sound Paper();
Sound Pen();
Sound Stamp();

} // namespace sounds
