#pragma once
#include "Game.h"

#include "dust/masks/VaelCleanMask.h"
#include "save/records/VaelChunkSnapshot.h"
#include "world/addressing/ChunkGrid.h"
#include <memory>
#include <vector>

/// What is left of the dust on all chunks, asked by direction from the moon's centre. A chunk has a full mask
/// while somebody is near or cleans it, else a coarse picture, and neither while nobody has touched it.
/// Shares go from 0, clean, to 1, untouched. Finished regions don't count here.
class MoonDust {
public:
    struct Chunk {
        std::unique_ptr<VaelCleanMask> mask;
        std::shared_ptr<const CoarseDust> coarse;
    };

    MoonDust(int chunksPerFace, float radius);

    const ChunkGrid& Grid() const { return grid; }
    float Radius() const { return radius; }
    int Count() const { return int(chunks.size()); }
    Chunk& operator[](int id) { return chunks[id]; }
    const Chunk& operator[](int id) const { return chunks[id]; }
    ChunkCells Cells(int id) const { return ChunkCells(grid.Address(id), grid.perFace, radius); }

    /// What is seen, what the strokes left, and what is shown at this game time while cells fade.
    float Remaining(Vec3 direction) const;
    float RawRemaining(Vec3 direction) const;
    float ShownRemaining(Vec3 direction, double now) const;

    /// The lowest visible share of all masks that have this place: more than one on the borders of chunks.
    float SharedRemaining(Vec3 direction) const;

    /// The share at a place of a chunk in its coarse picture; 1 without one.
    static float FarRemaining(const Chunk& chunk, float u, float v);

    /// The chunks that lie within so many metres of a direction, by rising id.
    std::vector<int> Near(Vec3 direction, float metres) const;

private:
    template <class Read> float At(Vec3 direction, Read read) const;

    ChunkGrid grid;
    float radius;
    std::vector<Chunk> chunks;
};
