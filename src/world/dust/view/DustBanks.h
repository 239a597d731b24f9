#pragma once
#include "Game.h"
#include "engine/graphics/MeshData.h"
#include "world/dust/banks/DustPageMap.h"

class VaelWorld;
struct ChunkBanks;
struct WorldChunk;

/// Shows the dust of near chunks as layers with rounded edges. Workers build the edges, and each frame shows
/// those of a few pages, the squares into which `VaelCleanMask` divides a chunk. Owned by the world's dust
/// view; main thread only.
class DustBanks {
public:
    explicit DustBanks(VaelWorld& world) : world(world) {}

    /// Does a part of the work, or all of it within the call.
    void Update(bool all);
    void Release(WorldChunk& chunk);

    int Pending() const; ///< running jobs, and pages that are built but not shown yet

private:
    struct Budget;

    bool HasSource(WorldChunk& chunk);
    void Bind(WorldChunk& chunk);
    DustPageSet ActivePages(const WorldChunk& chunk) const;
    bool StartJob(WorldChunk& chunk, bool all);
    void TakeJob(WorldChunk& chunk, bool wait);
    void RemoveEdge(ChunkBanks& banks, int key);
    void ShowPages(WorldChunk& chunk, Budget& budget);
    void ShowEdge(WorldChunk& chunk, int key, MeshData edge);

    VaelWorld& world;
    size_t cursor = 0; ///< the chunk that comes first in the next frame
    int running = 0;   ///< jobs
};
