#pragma once
#include "Game.h"
#include "play/rocks/RockTile.h"
#include "rules/terrain/VaelScatterField.h"

#include <array>
#include <memory>
#include <span>

class ChunkMesher;
class VaelTerrain;

/// Places the rocks of a tile on the ground. It never changes, so any number of workers can use it at once.
class RockTileMaker {
public:
    /// Cells along the edge of a tile, by layer. At the centre of a cube face that is about 26, 43 and 104 m.
    static constexpr int TileCells[] = {20, 12, 8};

    /// How high each layer's models reach above y = 0, in metres.
    using Tops = std::array<std::vector<float>, VaelScatterField::Layers>;

    RockTileMaker(std::shared_ptr<const VaelTerrain> terrain, std::shared_ptr<const ChunkMesher> mesher,
                  Tops tops);

    RockTile Make(RockTileKey key, std::span<const RockFreeDisc> discs) const;

    /// The tile to which a direction from the world's centre points.
    RockTileKey TileAt(int layer, Vec3 direction) const;
    Vec3 Centre(RockTileKey key) const;

private:
    /// How the ground lies under a rock.
    struct Foot {
        Vec3 up;
        float sunk; ///< metres by which the rock sinks deeper because of the ground's shape
    };
    Foot FindFoot(Vec3 ground, float width) const;
    struct Placed {
        int model;
        Mat4 matrix;
        Colour colour;
    };

    void Place(const VaelScatterField::Rock& rock, std::span<const RockFreeDisc> discs,
               std::vector<Placed>& placed, RockTile& tile) const;

    std::shared_ptr<const VaelTerrain> terrain;
    std::shared_ptr<const ChunkMesher> mesher;
    Tops tops;
};
