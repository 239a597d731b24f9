#pragma once
#include "Game.h"

#include "world/dust/masks/ChunkCells.h"
#include <functional>
#include <vector>

class VaelTerrain;

/// How much dust the untouched world has in each mask cell. That is slow to calculate, so it is done for a
/// tile of at most a square metre at a time, and the results of thousands of tiles are kept. Owned by
/// `WorldStrokes`; main thread only.
class GroundDust {
public:
    static constexpr int TileCells = 32; ///< along an edge of a tile
    static constexpr int BlockCells = 8; ///< along an edge of a block, whose cells share one weight

    struct Tile {
        uint64_t key = 0;
        /// What the untouched dust of one cell weighs, by block. Boulders, stations and survey sites are
        /// ignored: see `bare`.
        float kilograms[TileCells / BlockCells][TileCells / BlockCells];
        uint32_t bare[TileCells];  ///< bit x of row y: a boulder, station or site keeps dust off the cell
        uint32_t fixed[TileCells]; ///< bare cells that aren't on an apron; no stroke changes them
        bool open = true;          ///< if true, no cell is bare or fixed
    };

    /// `onApron` returns whether a direction lies on a station's apron, which is cleaned even where it has no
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
