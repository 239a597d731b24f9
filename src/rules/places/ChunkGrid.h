#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

/// A terrain chunk: its cube face, and its column and row there.
struct ChunkAddress {
    int face = 0, x = 0, y = 0;
    bool operator==(const ChunkAddress&) const = default;
};

/// A place in a chunk: u grows with the columns, v with the rows, 0 to 1 each.
struct ChunkPoint {
    ChunkAddress chunk;
    Vec2 local;
};

/// The chunks of the ground: a square grid on each cube face. Ids count along the columns of a row, then row
/// by row, then face by face.
struct ChunkGrid {
    int perFace = 8; ///< chunks along each edge of a face

    int Count() const { return 6 * perFace * perFace; }
    int Id(ChunkAddress chunk) const { return chunk.x + perFace * (chunk.y + chunk.face * perFace); }
    ChunkAddress Address(int id) const {
        return {id / (perFace * perFace), id % perFace, id / perFace % perFace};
    }

    /// The unit direction from the moon's centre to a place in a chunk.
    Vec3 Direction(ChunkAddress chunk, float u, float v) const;
    Vec3 Centre(ChunkAddress chunk) const { return Direction(chunk, 0.5f, 0.5f); }

    /// The chunk that a direction points to. A border between two chunks of a face belongs to the one with
    /// the larger column or row.
    ChunkPoint At(Vec3 direction) const;
};
