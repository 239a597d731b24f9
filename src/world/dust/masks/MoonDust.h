#pragma once
#include "Game.h"

#include "world/dust/masks/ChunkCells.h"
#include <memory>
#include <span>
#include <vector>

struct WorldChunk;

/// What is left of the dust on all chunks, asked by direction from the moon's centre. A chunk has a full mask
/// while somebody is near or cleans it, else a coarse picture, and neither while nobody has touched it.
/// Shares go from 0, clean, to 1, untouched. Finished regions don't count here.
class MoonDust {
public:
    /// The chunks of the whole moon, at their ids. They must outlive this.
    using Chunks = std::span<const std::unique_ptr<WorldChunk>>;

    MoonDust(Chunks chunks, int chunksPerFace, float radius)
        : chunks(chunks), grid{chunksPerFace}, radius(radius) {}

    float Radius() const { return radius; }
    WorldChunk& operator[](int id) const { return *chunks[id]; }
    ChunkCells Cells(int id) const { return ChunkCells(grid.Address(id), grid.perFace, radius); }

    /// What is seen, what the strokes left, and what is shown at this game time while cells fade.
    float Remaining(Vec3 direction) const;
    float RawRemaining(Vec3 direction) const;
    float ShownRemaining(Vec3 direction, double now) const;

    /// The lowest visible share of all masks that have this place: more than one on the borders of chunks.
    float SharedRemaining(Vec3 direction) const;

    /// The share at a place of a chunk in its coarse picture; 1 without one.
    static float FarRemaining(const WorldChunk& chunk, float u, float v);

    /// The chunks that lie within `metres` of a direction, by rising id.
    std::vector<int> Near(Vec3 direction, float metres) const;

private:
    template <class Read> float At(Vec3 direction, Read read) const;

    Chunks chunks;
    ChunkGrid grid;
    float radius;
};
