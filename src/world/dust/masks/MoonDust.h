#pragma once
#include "Game.h"

#include "world/dust/masks/ChunkCells.h"
#include <memory>
#include <span>
#include <vector>

struct WorldChunk;

/// The dust that is left on the whole moon, by direction from its centre, as a share from 0 (clean) to 1
/// (untouched). It comes from a chunk's full mask while that is loaded, else from the chunk's coarse picture.
/// A chunk that nobody has touched has neither. Ignores whether regions are finished.
class MoonDust {
public:
    /// The chunks of the whole moon, indexed by id. They must outlive this object.
    using Chunks = std::span<const std::unique_ptr<WorldChunk>>;

    MoonDust(Chunks chunks, int chunksPerFace, float radius)
        : chunks(chunks), grid{chunksPerFace}, radius(radius) {}

    float Radius() const { return radius; }
    WorldChunk& operator[](int id) const { return *chunks[id]; }
    ChunkCells Cells(int id) const { return ChunkCells(grid.Address(id), grid.perFace, radius); }

    /// The dust that players see and collect.
    float Remaining(Vec3 direction) const;
    /// The dust that the strokes left, before crumbs and slivers were tidied away (`VaelDustPolish`).
    float RawRemaining(Vec3 direction) const;
    /// Roughly the dust that is drawn at a game time, while cleaned cells fade.
    float ShownRemaining(Vec3 direction, double now) const;

    /// The lowest visible share that any loaded mask has at this place or right beside it: on a border,
    /// several chunks have one. 1 if none has.
    float SharedRemaining(Vec3 direction) const;

    /// The share in a chunk's coarse picture, at a place from 0 to 1 each way. 1 if there is no picture.
    static float FarRemaining(const WorldChunk& chunk, float u, float v);

    /// Returns the ids of all chunks within `metres` of a direction, in rising order, perhaps with a few
    /// others close by.
    std::vector<int> Near(Vec3 direction, float metres) const;

private:
    template <class Read> float At(Vec3 direction, Read read) const;

    Chunks chunks;
    ChunkGrid grid;
    float radius;
};
