#pragma once
#include "engine/maths/Vector.h"

namespace engine {

/// Divides space into cubes of one size, numbered along the three axes. Works for up to a million cubes in
/// each direction from the origin.
struct Cells {
    double size;

    IVec3 At(DVec3 place) const { return IVec3(glm::floor(place / size)); }
    DVec3 Middle(IVec3 cell) const { return (DVec3(cell) + 0.5) * size; }
    /// Packs a cube's three numbers into one, as a key for look-ups.
    static uint64_t Key(IVec3 cell) {
        auto part = [](int i) { return uint64_t(i + (1 << 20)) & 0x1fffff; };
        return part(cell.x) << 42 | part(cell.y) << 21 | part(cell.z);
    }
    /// Metres from a place to the nearest point of a cell; 0 inside.
    double Distance(IVec3 cell, DVec3 place) const {
        return Length(glm::max(glm::abs(place - Middle(cell)) - size / 2, DVec3(0)));
    }
};

} // namespace engine
