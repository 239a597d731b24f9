#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

/// Small coloured pieces that burst out of a point and tumble down again.
class VaelConfetti {
public:
    static void Burst(DVec3 at, Vec3 up, int pieces);
};
