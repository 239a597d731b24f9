#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"
#include "world/dust/banks/DustPageMap.h"
#include <vector>

/// A line along which half of the dust is left, in cells of the chunk.
struct DustContour {
    std::vector<Vec2> points; ///< a closed line ends with its first point
    bool closed = false;      ///< open lines begin and end at the page's border
};

/// The contours on one page.
std::vector<DustContour> TraceDustContours(const DustPage& page, int key);
