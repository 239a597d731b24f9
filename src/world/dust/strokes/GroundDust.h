#pragma once
#include "Game.h"

#include "world/dust/masks/ChunkCells.h"
#include <functional>
#include <vector>

class VaelTerrain;

/// How much dust the untouched world has in each mask cell. Working it out takes long, so that it is done
/// once for a tile of about a square metre and kept while tools work there. Owned by the world; main thread
/// only.
class GroundDust {
public:
    static constexpr int TileCells = 32; ///< along an edge of a tile
    static constexpr int BlockCells = 8; ///< cells along an edge that share one weight

    struct Tile {
        uint64_t key = 0;
        /// Of the full dust in one cell, even under rocks and foundations: `bare` marks those.
        float kilograms[TileCells / BlockCells][TileCells / BlockCells];
        uint32_t bare[TileCells];  ///< bit x of row y: a rock or a foundation keeps the cell free of dust
        uint32_t fixed[TileCells]; ///< and nothing can be cleaned there either
        bool open = true;          ///< no cell is bare or fixed
    };

    /// `onApron` tells whether a direction lies on a station's apron, which is cleaned even where it has no
    /// dust.
    GroundDust(const VaelTerrain& terrain, std::function<bool(Vec3)> onApron);

    /// The tile that holds a cell. Valid until the next call.
    const Tile& TileAt(const ChunkCells& chunk, int chunkId, int x, int y);

private:
    void Weigh(const ChunkCells& chunk, int left, int bottom, Tile& tile) const;
    void Cover(const ChunkCells& chunk, int left, int bottom, Tile& tile) const;

    const VaelTerrain& terrain;
    std::function<bool(Vec3)> onApron;
    std::vector<Tile> tiles;
};
