#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

// The moon's compass: the display, words and the map all ask here. Directions go from the world's middle.

/// The level way north at a place. Home and the South station lie on the y axis, so the moon's north is at
/// +z; at the two places where that is straight up or down, it is +y.
Vec3 NorthAt(Vec3 up);

/// Degrees from north, turning towards east, 0 to 360; NaN where there is no way.
float BearingDegrees(Vec3 from, Vec3 target);

/// Which of the eight winds a bearing is: 0 north, 2 east. Halfway the even one.
int Octant(float degrees);
