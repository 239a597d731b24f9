#pragma once
#include "Game.h"
#include "engine/graphics/MeshData.h"
#include "rules/places/ChunkGrid.h"
#include <span>

/// Where the ground lies in pictures of the whole moon: one tile for each cube face, three wide and two high,
/// with a margin round each tile.
struct VaelSurfaceUV {
    /// u and v are those of the whole face, 0 to 1.
    static Vec2 Atlas(int face, float u, float v);

    /// Gives a mesh on a chunk its atlas places, as its second texture coordinates. `localUV` are the places
    /// of its vertices in the chunk.
    static void Apply(MeshData& mesh, ChunkAddress chunk, int chunksPerFace, std::span<const Vec2> localUV);
};
