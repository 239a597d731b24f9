#pragma once
#include "Game.h"
#include "engine/maths/Bounds.h"
#include "engine/maths/Colour.h"
#include "engine/maths/Rotation.h"

#include <compare>
#include <vector>

/// Names a tile: a square of `VaelScatterField`'s cells on a cube face, in one layer (pebbles, stones or
/// boulders). The rocks of a tile are made together.
struct RockTileKey {
    int layer, face, x, y;
    auto operator<=>(const RockTileKey&) const = default;
};

/// A disc on the ground in which no pebbles or stones lie.
struct RockFreeDisc {
    Vec3 position; ///< from the world's centre
    float radius;
};

/// The rocks of one tile, ready to be drawn.
struct RockTile {
    /// The rocks of one model: a range of `matrices` and `colours`.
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

    Vec3 origin; ///< where one of its rocks is, from the world's centre; the matrices are relative to it
    std::vector<Group> groups;
    std::vector<Mat4> matrices;
    std::vector<Colour> colours;
    float width = 0;            ///< average width of its rocks, metres
    Bounds bounds;              ///< relative to the origin
    std::vector<Boulder> solid; ///< boulders that are high enough to be solid
};
