#pragma once
#include "Game.h"
#include "engine/tasks/Task.h"
#include "rules/records/VaelChunkSnapshot.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

/// The cleaned ground of a guest's world, packed chunk by chunk. What his host has cleaned comes while he
/// already plays, first what he needs now; what his own world puts away lies here, too. Main thread only.
class CrewGround {
public:
    using ChunkPtr = std::shared_ptr<VaelChunkSnapshot>;
    using Packed = std::vector<uint8_t>;

    /// On a worker. No chunk gives no bytes, and the other way round.
    static Packed Pack(const ChunkPtr& chunk);
    static ChunkPtr Unpack(const Packed& packed);

    /// The host has a state of this chunk, which will come.
    void Expect(int chunk) { chunks[chunk]; }
    /// It has come. False for what nobody expects.
    bool Arrive(int chunk, Packed packed);
    /// The guest's world doesn't need it now.
    void PutAway(ChunkPtr chunk);

    /// Ends once it is here; gives none for a chunk that was never cleaned.
    Task<ChunkPtr> Read(int chunk);
    /// What to ask the host for now, at a time in seconds. Few at once, so that what is needed next needn't
    /// wait for the others, and again if no answer comes.
    std::vector<int> Ask(double now);

private:
    struct Chunk {
        Promise<std::shared_ptr<const Packed>> arrival;
        Task<std::shared_ptr<const Packed>> state = arrival.GetTask();
        bool here = false, needed = false;
        double asked = -1e9;
    };
    std::map<int, Chunk> chunks;
};
