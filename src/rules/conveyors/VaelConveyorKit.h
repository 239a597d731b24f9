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

/// What belts are made of, and what a belt may be. Authored; lengths are in metres.
struct VaelConveyorKit {
    /// An outline that is swept along the whole belt.
    struct Loop {
        std::vector<Vec2> points; ///< across the belt and up, from its centre line
    };
    struct Profile {
        std::string name;
        int material = 0;
        float trim = 0; ///< the sweep ends this far before the belt does
        std::vector<Loop> loops;
    };
    /// A mesh that is put, and bent, onto the belt: z along it, x to its right. A material for each part of
    /// it.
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
    Piece farBelt, farSupport; ///< as seen from afar: 1 m of a belt, 1 m of a support upwards from the ground
    int beltMaterial = 0;      ///< of a slat that names none

    float treadPitch = 0.14f, treadEndGap = 0.01f;
    float jointSpacing = 2.15f, supportGap = 5.4f; ///< as wished: the belt is cut into equal parts
    float deckHeight = 0.85f;                      ///< where the ground can't be measured
    float columnInset = 0.25f;                     ///< a column is this much shorter than the ground is deep

    // Columns whose legs stretch between two heights, with braces as pieces of their own; 0: one piece of 1 m
    float columnsHeight = 0, legLow = 0, legTop = 0;
    float braceFrom = 0, braceGap = 0;

    float pricePerMetre = 0.5f; ///< dollars
    float minLength = 0.75f, maxLength = 30;
    float minRadius = 0.49f, maxSlope = 45; ///< metres, degrees
    float minHeight = 0.35f, maxHeight = 6; ///< of a free end above the ground
    std::shared_ptr<Material> hologram;     ///< of belts that would change

    /// The game's kit; none when it isn't there. Then there are no belts.
    static std::shared_ptr<const VaelConveyorKit> Load();
    Decimal Price(float length) const;
};
