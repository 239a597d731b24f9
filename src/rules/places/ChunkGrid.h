#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

/// A terrain chunk by its face and its column and row there.
struct ChunkAddress {
    int face = 0, x = 0, y = 0;
    bool operator==(const ChunkAddress&) const = default;
};

/// A place in a chunk: u grows with the columns, v with the rows, 0 to 1 each.
struct ChunkPoint {
    ChunkAddress chunk;
    Vec2 local;
};

/// The chunks of the ground: a square grid on each cube face. Ids count face by face, row by row, column by
/// column.
struct ChunkGrid {
    int perFace = 8; ///< along each edge of a face

    int Count() const { return 6 * perFace * perFace; }
    int Id(ChunkAddress chunk) const { return chunk.x + perFace * (chunk.y + chunk.face * perFace); }
    ChunkAddress Address(int id) const {
        return {id / (perFace * perFace), id % perFace, id / perFace % perFace};
    }

    /// The unit direction of a place in a chunk.
    Vec3 Direction(ChunkAddress chunk, float u, float v) const;
    Vec3 Centre(ChunkAddress chunk) const { return Direction(chunk, 0.5f, 0.5f); }

    /// The chunk under a direction. A border belongs to the chunk with the larger number, except the face's
    /// own edge.
    ChunkPoint At(Vec3 direction) const;
};
