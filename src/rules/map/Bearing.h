#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

// The moon's compass: the display, words and the map all ask here. Directions go from the world's middle.

/// The level way north at a place, so that each station sees its neighbours where their names say. Halfway
/// between home and the South station that is the way home, +y. Both lie on the y axis, where no way leads to
/// +y: at home it turns to +z, at the South station to −z.
Vec3 NorthAt(Vec3 up);

/// Degrees from north, turning towards east, 0 to 360; NaN where there is no way.
float BearingDegrees(Vec3 from, Vec3 target);

/// Which of the eight winds a bearing is: 0 north, 2 east. Halfway between two it is the even one.
int Octant(float degrees);
