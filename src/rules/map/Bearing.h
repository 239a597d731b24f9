#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

// The moon's compass, used by the in-game display, texts and the map. Directions are from the world's centre.

/// The direction along the ground that is north at a place, chosen so that each station sees its neighbours
/// in the directions after which they are named. On the equator, north is +y, towards the home station. At
/// the home station itself it is +z, and at the South station −z, since +y points straight up or down there.
Vec3 NorthAt(Vec3 up);

/// The direction from one place to another, in degrees from north towards east, 0 to 360. NaN if both are the
/// same place, or exactly opposite each other on the moon.
float BearingDegrees(Vec3 from, Vec3 target);

/// The nearest of the eight compass points: 0 is north, 2 east. Halfway between two, it is the even one.
int Octant(float degrees);
