#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include <array>
#include <optional>

class VaelTerrain;

/// Works out where every loose rock of the world lies. None is stored: each cube face is divided into cells,
/// with a grid for each layer. The numbers of a cell and the ground there decide whether it has a rock and
/// what that is like. Any thread may call these functions.
class VaelScatterField {
public:
    enum Layer { Pebble, Stone, Boulder, Layers };

    /// The ground within this share of a boulder's width from its centre has no dust.
    static constexpr float FootprintShare = 0.42f;
    static constexpr float MaxBoulderWidth = 7;

    struct Rock {
        int layer = 0;
        int variant = 0;       ///< 0 to 65535; picks a model
        Vec3 direction;        ///< from the world's centre
        float width = 0;       ///< metres
        float heightScale = 0; ///< how much the model is stretched upwards, against its width
        /// In degrees; `tiltAzimuth` is the direction of the axis about which the rock is tilted.
        float yaw = 0, tilt = 0, tiltAzimuth = 0;
        float tint = 0;
        float sink = 0; ///< share of the height that is pressed into the ground
    };

    /// If `enabled` is false, there are no rocks.
    VaelScatterField(const VaelTerrain& terrain, bool enabled);

    bool Enabled() const { return enabled; }
    int CellsPerFace(int layer) const { return cells[size_t(layer)]; } ///< along each edge
    float CellMetresAtCentre(int layer) const { return 2 * radius / float(CellsPerFace(layer)); }

    /// The rock of a cell, if it has one. To find the cell of a direction, use `CubeFaceOf` and `CubePlace`.
    std::optional<Rock> TryRock(int layer, int face, int cellX, int cellY) const;
    bool UnderBoulder(Vec3 direction) const;

private:
    /// Where the rock of a cell would lie, if it has one.
    struct Place {
        uint32_t key;
        float u, v;    ///< on the face, −1 to 1
        float stretch; ///< of the face at this place: 1 at its centre, 3 at its corners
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
