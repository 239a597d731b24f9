#pragma once
#include "Game.h"
#include "engine/tasks/Task.h"
#include "rules/records/VaelChunkSnapshot.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

/// The cleaned ground of a guest's world, packed chunk by chunk. The host's chunks arrive while the guest is
/// already playing, beginning with those that are needed. Chunks that the guest's own world unloads are kept
/// here, too. Main thread only.
class CrewGround {
public:
    using ChunkPtr = std::shared_ptr<VaelChunkSnapshot>;
    using Packed = std::vector<uint8_t>;

    /// Called on workers. A null chunk is packed as no bytes.
    static Packed Pack(const ChunkPtr& chunk);
    static ChunkPtr Unpack(const Packed& packed);

    /// Notes that the host has cleaned ground in this chunk, which will arrive later.
    void Expect(int chunk) { chunks[chunk]; }
    /// Stores a chunk that the host sent. Returns false if it wasn't expected.
    bool Arrive(int chunk, Packed packed);
    /// Keeps a chunk that the guest's world doesn't need now.
    void PutAway(ChunkPtr chunk);

    /// Reads a chunk. The task ends once it has arrived; the result is null if the chunk was never cleaned.
    Task<ChunkPtr> Read(int chunk);
    /// Returns the chunks to request from the host now. These are only a few at a time, so that a chunk that
    /// is needed next doesn't have to wait for many others. A chunk is requested again if it takes too long,
    /// or if `line`, the connection, has changed, since requests are lost with their connection. Chunks that
    /// aren't needed yet are requested one by one, and only if `ahead` is set: on a slow connection, one may
    /// take half a minute. `now` is in seconds.
    std::vector<int> Ask(double now, uint64_t line, bool ahead);

private:
    struct Chunk {
        Promise<std::shared_ptr<const Packed>> arrival;
        Task<std::shared_ptr<const Packed>> state = arrival.GetTask();
        bool here = false, needed = false;
        double asked = -1e9;
    };
    std::map<int, Chunk> chunks;
    uint64_t askedBy = 0; ///< the connection of the last requests
};
