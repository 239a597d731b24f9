#pragma once
#include "Game.h"
#include "engine/tasks/Task.h"
#include "rules/records/VaelChunkSnapshot.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

/// The cleaned ground of a guest's world, packed chunk by chunk. What their host has cleaned comes while they
/// already play, first what they need now; what their own world puts away lies here, too. Main thread only.
class CrewGround {
public:
    using ChunkPtr = std::shared_ptr<VaelChunkSnapshot>;
    using Packed = std::vector<uint8_t>;

    /// On a worker. No chunk gives no bytes, and the other way round.
    static Packed Pack(const ChunkPtr& chunk);
    static ChunkPtr Unpack(const Packed& packed);

    /// The host has a state of this chunk, which will come.
    void Expect(int chunk) { chunks[chunk]; }
    /// Stores a chunk that the host sent. False when it wasn't asked for.
    bool Arrive(int chunk, Packed packed);
    /// Keeps a chunk that the guest's world doesn't need now.
    void PutAway(ChunkPtr chunk);

    /// Ends once it is here; gives none for a chunk that was never cleaned.
    Task<ChunkPtr> Read(int chunk);
    /// The chunks to ask the host for now; `now` is in seconds. Few at once, so that what is needed next
    /// needn't wait for the others. They are asked for again if no answer comes, or on a new line, since the
    /// last one has swallowed them. What isn't needed yet comes one by one while nothing else does, and only
    /// `ahead`: a chunk may take a home's line half a minute.
    std::vector<int> Ask(double now, uint64_t line, bool ahead);

private:
    struct Chunk {
        Promise<std::shared_ptr<const Packed>> arrival;
        Task<std::shared_ptr<const Packed>> state = arrival.GetTask();
        bool here = false, needed = false;
        double asked = -1e9;
    };
    std::map<int, Chunk> chunks;
    uint64_t askedBy = 0; ///< the line
};
