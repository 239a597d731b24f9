#pragma once
#include "Game.h"
#include "engine/graphics/MeshData.h"
#include "rules/places/ChunkGrid.h"
#include <span>

/// Where the ground lies in pictures of the whole moon. They have one tile for each cube face, three wide and
/// two high, with a margin round each tile.
struct VaelSurfaceUV {
    /// Where a place on a cube face lies in such a picture, as texture coordinates. On the face, u and v run
    /// from 0 to 1.
    static Vec2 Atlas(int face, float u, float v);

    /// Sets a chunk mesh's second texture coordinates to its places in such a picture. `localUV` holds the
    /// places of its vertices in the chunk.
    static void Apply(MeshData& mesh, ChunkAddress chunk, int chunksPerFace, std::span<const Vec2> localUV);
};
