#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include <array>
#include <optional>

class VaelTerrain;

/// Where every loose rock of the world lies. None is stored: each cube face is cut into cells, one grid a
/// layer, and each cell's rock, if it has one, follows from the cell's number. Pure; may be asked from any
/// thread.
class VaelScatterField {
public:
    enum Layer { Pebble, Stone, Boulder, Layers };

    /// A boulder keeps the ground under this share of its width free of dust.
    static constexpr float FootprintShare = 0.42f;
    static constexpr float MaxBoulderWidth = 7;

    struct Rock {
        int layer = 0;
        int variant = 0;                          ///< 0 to 65535; picks a model
        Vec3 direction;                           ///< from the world's centre
        float width = 0;                          ///< metres
        float heightScale = 0;                    ///< against the width
        float yaw = 0, tilt = 0, tiltAzimuth = 0; ///< degrees; the last is where the tilt's axis points
        float tint = 0;
        float sink = 0; ///< share of the height that is pressed into the ground
    };

    /// Without `enabled` there are no rocks.
    VaelScatterField(const VaelTerrain& terrain, bool enabled);

    bool Enabled() const { return enabled; }
    int CellsPerFace(int layer) const { return cells[size_t(layer)]; } ///< along each edge
    float CellMetresAtCentre(int layer) const { return 2 * radius / float(CellsPerFace(layer)); }

    /// The rock of a cell, if it has one. `CubeFaceOf` and `CubePlace` tell the cell of a direction.
    std::optional<Rock> TryRock(int layer, int face, int cellX, int cellY) const;
    bool UnderBoulder(Vec3 direction) const;

private:
    /// Where a cell's rock would lie, before asking whether it is there.
    struct Place {
        uint32_t key;
        float u, v;    ///< on the face, −1 to 1
        float stretch; ///< 1 at the face's centre, 3 at its corners
    };

    bool FindPlace(int layer, int face, int cellX, int cellY, Place& place) const;
    /// The width of the cell's rock; 0 when it would reach over the edge of the face.
    float WidthAt(int layer, const Place& place) const;
    float SpawnDensity(int layer, Vec3 direction) const;
    float Density(int layer, Vec3 direction) const;

    const VaelTerrain& terrain;
    bool enabled;
    int32_t seed;
    float radius;
    std::array<int, Layers> cells;
    std::array<float, Layers> density;
    Vec3 offset; ///< of the density noises
};
