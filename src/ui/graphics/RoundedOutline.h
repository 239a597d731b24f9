#pragma once
#include "Game.h"
#include "engine/maths/Bounds.h"

#include <vector>

/// Returns the outline of a rectangle with round corners, counter-clockwise from its right side. Each corner
/// consists of `steps` lines; a single one cuts it off straight. The outline lies `grown` units outside the
/// rectangle.
std::vector<Vec2> RoundedOutline(const Rect& rect, float radius, int steps, float grown = 0);
