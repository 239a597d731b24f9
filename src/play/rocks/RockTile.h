#pragma once
#include "Game.h"
#include "engine/maths/Bounds.h"
#include "engine/maths/Colour.h"
#include "engine/maths/Rotation.h"

#include <compare>
#include <vector>

/// A square of the scatter field's cells on a cube face, whose rocks come and go together.
struct RockTileKey {
    int layer, face, x, y;
    auto operator<=>(const RockTileKey&) const = default;
};

/// A disc on the ground that pebbles and stones keep clear of.
struct RockFreeDisc {
    Vec3 position; ///< from the world's centre
    float radius;
};

/// The rocks of a tile, as a worker found them.
struct RockTile {
    /// Those of one model; a range of the lists below.
    struct Group {
        int model;
        size_t first, count;
    };
    struct Boulder {
        int model;
        Vec3 position; ///< from the world's centre
        Quat rotation;
        Vec3 scale;
    };

    Vec3 origin; ///< of the first rock, from the world's centre; the matrices are relative to it
    std::vector<Group> groups;
    std::vector<Mat4> matrices;
    std::vector<Colour> colours;
    float width = 0;            ///< of its rocks, on average
    Bounds bounds;              ///< relative to the origin
    std::vector<Boulder> solid; ///< high enough to stand in one's way
};
