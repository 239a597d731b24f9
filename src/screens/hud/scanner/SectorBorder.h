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

/// Shows the edge of the player's section: a low veil of light that rises from the dust along its border.
/// Owned by the scanner.
class SectorBorder {
public:
    /// Call this once a frame. Without a region (−1), the last one's veil fades out.
    void Draw(const VaelWorld& world, int region, const Colour& colour, float opacity);

private:
    struct Veil {
        int region = -1;
        float shown = 0;
        DVec3 centre{0};
        std::vector<Vec3> way;       ///< points all round the border, as directions from the world's centre
        std::vector<Vec3> positions; ///< two for each point, relative to `centre`
        size_t next = 0;             ///< the point to put on the ground next
        std::shared_ptr<Mesh> mesh;
    };
    static void Raise(Veil& veil, const VaelWorld& world, int region);
    /// Puts the next `places` points of the veil back on the ground, because the dust under them may have
    /// been swept away. Returns whether any has moved.
    static bool Settle(Veil& veil, const VaelWorld& world, size_t places);

    std::array<Veil, 2> veils; ///< the player's section, and the one they have left
};
