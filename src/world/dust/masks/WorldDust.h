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

/// The dust that is left on the moon: loads and unloads the chunks' clean masks, and answers questions about
/// them. Directions point from the world's centre. Owned by the world; main thread only.
class WorldDust : public Topic {
public:
    explicit WorldDust(VaelWorld& world);

    /// The share of visible dust that is left, 0 to 1. 1 before the ground exists, 0 in finished regions.
    float RemainingAt(Vec3 direction) const;
    /// The same for the raw dust, as the strokes left it before its edges were smoothed.
    float RawRemainingAt(Vec3 direction) const;
    /// Roughly the share that is drawn at a game time: cleaned cells fade, and the dust of a finished region
    /// vanishes in a wave.
    float VisualRemainingAt(Vec3 direction, double time) const;
    /// Roughly the thickness, in metres, of the dust that is drawn under a point in the scene.
    float VisibleHeight(Vec3 point) const;
    /// The ground under a point in the scene, and its normal. It is the bare ground where the chunk is shown
    /// in detail, elsewhere the top of the dust that is left.
    Vec3 BedrockPoint(Vec3 point, Vec3& normal) const;

    /// Makes the chunk ready for cleaning. Returns false while its saved state is still being read;
    /// `immediate` waits for that instead, except in a guest's world. If the state can't be read, returns
    /// true, but the chunk keeps its coarse picture and can't be cleaned until a later try succeeds.
    bool Load(WorldChunk& chunk, bool immediate);
    /// Starts reading a chunk's saved state.
    void StartLoading(WorldChunk& chunk);
    /// Whether tools may clean the chunk: it has no saved state, or that state is loaded.
    bool Cleanable(const WorldChunk& chunk) const;
    /// Frees the chunk's mask if its state can be read again later. Returns false if the state isn't saved
    /// yet: the caller must try again.
    bool Unload(WorldChunk& chunk);
    /// Drops the chunk's pages that lie wholly in a finished region.
    void Compact(WorldChunk& chunk);
    /// Takes over the pages that the last save has compacted. Returns whether it did.
    bool ApplySavedCompaction(WorldChunk& chunk);

    /// The dust that is left on a chunk that has a mask, for saving. Also renews its coarse picture.
    std::shared_ptr<VaelChunkSnapshot> SnapshotOf(WorldChunk& chunk);

    /// Updates the textures of a chunk's mask and passes them to the chunk's renderer.
    void Show(WorldChunk& chunk);
    /// Must be called when the dust within these cells has changed: updates the chunk's meshes and has it
    /// saved.
    void Changed(WorldChunk& chunk, const CellRect& cells);

    /// The dust of all chunks together; none until the ground has created them.
    std::optional<MoonDust> Moon() const;

    /// Reads a chunk's saved state; the task returns null if there is none. Set by `WorldProgress`, or for a
    /// guest by `WorldGround`.
    std::function<Task<std::shared_ptr<VaelChunkSnapshot>>(int chunk)> readSaved;
    /// Set only in a guest's world, which has no save: keeps the state of chunks whose masks are freed. If it
    /// is set, `Load` never blocks, since the ground may still be on its way from the host.
    std::function<void(std::shared_ptr<VaelChunkSnapshot>)> putAway;

    Event<WorldChunk&> Loaded;      ///< a chunk's saved state was read, or couldn't be
    Event<WorldChunk&> PuttingAway; ///< a chunk is about to lose its mask

private:
    bool InFinishedRegion(Vec3 direction) const;
    float FinishedShown(Vec3 direction, double time) const;
    void Install(WorldChunk& chunk, const VaelChunkSnapshot& snapshot);
    /// Whether all four corners of a part of a chunk lie in one finished region.
    bool WhollyFinished(const WorldChunk& chunk, float u, float v, float size) const;

    VaelWorld& world;
    std::map<int, double> unreadable; ///< chunks whose saved state couldn't be read, and when to try again
};
