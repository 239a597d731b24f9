#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/maths/Vector.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {
class Material;
class Mesh;
} // namespace engine

/// What belts are made of, and the limits that they keep to. Lengths are in metres.
struct VaelConveyorKit {
    /// An outline that is swept along the belt.
    struct Loop {
        std::vector<Vec2> points; ///< across the belt and up, from its centre line
    };
    struct Profile {
        std::string name;
        int material = 0;
        float trim = 0; ///< the sweep ends this far before each end of the belt
        std::vector<Loop> loops;
    };
    /// A mesh that is placed on the belt or below it: z runs along the belt, x to its right. Each part of the
    /// mesh has its material.
    struct Piece {
        std::shared_ptr<Mesh> mesh;
        std::vector<int> materials;
    };

    std::vector<std::shared_ptr<Material>> materials;
    std::vector<Profile> profiles;
    Piece tread; ///< one slat
    Piece coupler, lamp;
    Piece saddle, feet, columns;
    Piece endcap; ///< faces out of the belt's end
    Piece brace;
    Piece farBelt, farSupport; ///< for distant belts: 1 m of a belt, and a support of 1 m height
    int beltMaterial = 0;      ///< of the slats; unused

    float treadPitch = 0.14f, treadEndGap = 0.01f;
    /// A belt is cut into equal parts, with joints about `jointSpacing` apart. Supports are added between its
    /// ends only if that leaves gaps of at least `supportGap`.
    float jointSpacing = 2.15f, supportGap = 5.4f;
    float deckHeight = 0.85f;  ///< a belt's usual height above the ground
    float columnInset = 0.25f; ///< a column is this much shorter than the belt is high

    // `columnsHeight` is the height of the mesh `columns`, whose legs stretch between `legLow` and `legTop`.
    // Braces are separate pieces above `braceFrom`, with gaps of `braceGap`. If `columnsHeight` is 0, the
    // mesh is 1 m high and contains its braces.
    float columnsHeight = 0, legLow = 0, legTop = 0;
    float braceFrom = 0, braceGap = 0;

    float pricePerMetre = 0.5f; ///< dollars
    float minLength = 0.75f, maxLength = 30;
    float minRadius = 0.49f, maxSlope = 45; ///< metres, degrees
    float minHeight = 0.35f, maxHeight = 6; ///< of a free end above the ground
    std::shared_ptr<Material> hologram;     ///< unused: previews of belts have materials of their own

    /// The game's kit. Null if it is missing: there are no belts then.
    static std::shared_ptr<const VaelConveyorKit> Load();
    Decimal Price(float length) const;
};
