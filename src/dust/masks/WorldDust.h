#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <memory>

class VaelWorld;
struct VaelChunkSnapshot;
struct WorldChunk;

/// How much dust is left where: the clean masks of the chunks, their loading and unloading, and all questions about them.
/// Directions point from the world's centre. Owned by the world; main thread only.
class WorldDust {
public:
    explicit WorldDust(VaelWorld& world);

    /// The share of dust that is left, 0 to 1: as it is seen, and before its edges were smoothed.
    float RemainingAt(Vec3 direction) const;
    float RawRemainingAt(Vec3 direction) const;
    /// As shown at a game time, while cleaned cells fade.
    float VisualRemainingAt(Vec3 direction, double time) const;
    /// Metres of dust that lie visibly above the bare ground under a point in the scene.
    float VisibleHeight(Vec3 point) const;
    /// The bare ground under a point in the scene, and its normal.
    Vec3 BedrockPoint(Vec3 point, Vec3& normal) const;

    /// Makes the chunk ready for cleaning; false while its saved state is still being read.
    bool Load(WorldChunk& chunk, bool immediate);
    /// Starts reading a chunk's saved state.
    void StartLoading(WorldChunk& chunk);
    /// True when the chunk holds no mask afterwards; false when it must be tried again later.
    bool Unload(WorldChunk& chunk);
    /// Drops what lies wholly in finished regions.
    void Compact(WorldChunk& chunk);
    /// Takes over what saving made smaller; true when it did.
    bool ApplySavedCompaction(WorldChunk& chunk);

    std::shared_ptr<VaelChunkSnapshot> Snapshot(WorldChunk& chunk);

private:
    VaelWorld& world;
};
