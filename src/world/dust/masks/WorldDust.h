#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/maths/Vector.h"
#include "engine/tasks/Task.h"
#include "world/Topic.h"
#include "world/dust/masks/MoonDust.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>

class VaelWorld;
struct VaelChunkSnapshot;
struct WorldChunk;

/// How much dust is left where: the clean masks of the chunks, their loading and unloading, and all questions
/// about them. Directions point from the world's centre. Owned by the world; main thread only.
class WorldDust : public Topic {
public:
    explicit WorldDust(VaelWorld& world);

    /// The share of dust that is left, 0 to 1: as it is seen, and before its edges were smoothed. 1 before
    /// the ground is there, 0 in finished regions.
    float RemainingAt(Vec3 direction) const;
    float RawRemainingAt(Vec3 direction) const;
    /// The dust as shown at a game time, while cleaned cells fade and the dust of a finished region vanishes
    /// in a wave.
    float VisualRemainingAt(Vec3 direction, double time) const;
    /// Metres of dust that lie visibly above the bare ground under a point in the scene.
    float VisibleHeight(Vec3 point) const;
    /// The bare ground under a point in the scene as it is drawn, and its normal.
    Vec3 BedrockPoint(Vec3 point, Vec3& normal) const;

    /// Makes the chunk ready for cleaning; false while its saved state is still being read. A state that
    /// can't be read doesn't hold up the chunk: it is shown from afar, and nobody cleans it until a later try
    /// succeeds.
    bool Load(WorldChunk& chunk, bool immediate);
    /// Starts reading a chunk's saved state.
    void StartLoading(WorldChunk& chunk);
    /// Whether tools may clean the chunk: its state is known.
    bool Cleanable(const WorldChunk& chunk) const;
    /// Puts the chunk's mask away, where there is a store. False when that must be tried again later.
    bool Unload(WorldChunk& chunk);
    /// Drops what lies wholly in finished regions.
    void Compact(WorldChunk& chunk);
    /// Takes over what saving made smaller; true when it did.
    bool ApplySavedCompaction(WorldChunk& chunk);

    /// The clean state of a chunk with a mask, for saving. Also renews its coarse picture.
    std::shared_ptr<VaelChunkSnapshot> SnapshotOf(WorldChunk& chunk);

    /// Brings the textures of a chunk's mask up to date and gives them to all that draw it.
    void Show(WorldChunk& chunk);
    /// The chunk's clean state changed within these cells: its meshes follow, and it will be saved.
    void Changed(WorldChunk& chunk, const CellRect& cells);

    /// All chunks together; none before the ground has made them.
    std::optional<MoonDust> Moon() const;

    /// Reads a chunk's saved state; the task gives none when there is none. Set by whoever keeps the saves.
    std::function<Task<std::shared_ptr<VaelChunkSnapshot>>(int chunk)> readSaved;
    /// Keeps what a guest's world puts away: they have no saves, and their host's ground may still be on its
    /// way, so nobody waits for it.
    std::function<void(std::shared_ptr<VaelChunkSnapshot>)> putAway;

    Event<WorldChunk&> Loaded;      ///< a chunk's saved state has been read, whatever came
    Event<WorldChunk&> PuttingAway; ///< a chunk is about to lose its mask

private:
    bool InFinishedRegion(Vec3 direction) const;
    float FinishedShown(Vec3 direction, double time) const;
    void Install(WorldChunk& chunk, const VaelChunkSnapshot& snapshot);
    /// Whether all four corners of a part of a chunk lie in one finished region.
    bool WhollyFinished(const WorldChunk& chunk, float u, float v, float size) const;

    VaelWorld& world;
    std::map<int, double> unreadable; ///< chunks whose saved state failed, and when to try again
};
