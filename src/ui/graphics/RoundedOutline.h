#pragma once
#include "Game.h"
#include "engine/maths/Bounds.h"

#include <vector>

/// The outline of a rectangle with round corners, counter-clockwise from its right side. Each corner has
/// `steps` steps; with a single one it is cut off. `grown` moves every point outwards by that much.
std::vector<Vec2> RoundedOutline(const Rect& rect, float radius, int steps, float grown = 0);
