#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"
#include "engine/maths/Vector.h"

#include <array>
#include <memory>
#include <vector>

class VaelWorld;
namespace engine {
class Mesh;
}

/// Shows where the player's section ends: a low veil of light that rises from the dust along its border.
/// Owned by the scanner.
class SectorBorder {
public:
    /// Once a frame. Without a region (−1) the last one's fades.
    void Draw(const VaelWorld& world, int region, const Colour& colour, float opacity);

private:
    struct Veil {
        int region = -1;
        float shown = 0;
        DVec3 centre{0};
        std::vector<Vec3> way;       ///< once round the border, as directions from the world's centre
        std::vector<Vec3> positions; ///< two for each of them, from `centre`
        size_t next = 0;             ///< the one that is put on the ground next
        std::shared_ptr<Mesh> mesh;
    };
    static void Raise(Veil& veil, const VaelWorld& world, int region);
    /// The dust under it is swept away while it stands. Whether it has sunk anywhere.
    static bool Settle(Veil& veil, const VaelWorld& world, size_t places);

    std::array<Veil, 2> veils; ///< the player's, and the one that they have left
};
