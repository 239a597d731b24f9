#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <array>

/// How one of the big sweeper's hoses hangs: a soft curve that begins at its first control point, ends at its
/// last and is drawn towards those between. The hose's bones lie on it, equally far apart.
struct SweeperHose {
    static constexpr int Controls = 7, Bones = 12;

    explicit SweeperHose(const std::array<Vec3, Controls>& controls);

    /// Where the bones are, and the hose's direction at each of them, of length 1.
    std::array<Vec3, Bones> places, ways;
};
