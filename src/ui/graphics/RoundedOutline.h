#pragma once
#include "Game.h"
#include "engine/maths/Bounds.h"

#include <vector>

/// The outline of a rectangle, counter-clockwise from its right side, with round corners. `steps` are those
/// of a corner; a single one cuts it off. With `grown` it lies that far outside of the rectangle, point by
/// point.
std::vector<Vec2> RoundedOutline(const Rect& rect, float radius, int steps, float grown = 0);
