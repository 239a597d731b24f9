#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "world/Topic.h"
#include "world/dust/strokes/StrokeQueue.h"

#include <functional>
#include <list>
#include <memory>
#include <span>

class ChunkCells;
class DustSweeper;
class GroundDust;
class VaelWorld;
struct CellRect;
struct WorldChunk;

/// Queues cleaning strokes and cleans them, a few in each frame. The dust that they collect goes into
/// containers, unless a stroke came from a crewmate's computer, which keeps the dust. Owned by the world;
/// main thread only.
class WorldStrokes : public Topic {
public:
    static constexpr float SmallestHead = 0.05f, LargestHead = 12; ///< metres
    /// Limits a width or depth that a stroke gives for its head to the allowed range.
    static constexpr float HeadSize(float metres) {
        return metres < SmallestHead ? SmallestHead : metres > LargestHead ? LargestHead : metres;
    }

    explicit WorldStrokes(VaelWorld& world);
    ~WorldStrokes();

    /// Queues a stroke. Returns false if it is refused: then nothing is cleaned and `cleaned` is never
    /// called.
    bool Queue(const ToolStroke& stroke);
    void Listen() override;
    void Step() override;
    /// Cleans waiting strokes within the frame's budget, or all of them.
    void Process(bool all);
    /// Cleans all waiting strokes, including those of crewmates that are still being joined. Strokes on
    /// ground that isn't loaded yet still have to wait.
    void CompletePending();

    /// Cleans the ground along a line at once, with round ends and without collecting the dust. If the line
    /// is longer than 3 m and than twice its width, only its end is cleaned. `width` is in metres, points are
    /// in the scene. Returns about how many cells changed; 0 if none did; -1 while the ground's saved state
    /// is still being read.
    int CleanStroke(Vec3 from, Vec3 to, float width, float dose);
    int CleanAt(Vec3 point, float width, float dose) { return CleanStroke(point, point, width, dose); }

    /// Lowers one page of a chunk to the dust that is left on the host's ground; never raises any. Returns
    /// the same as `CleanStroke`.
    int LowerPage(int chunk, int page, std::span<const uint8_t> dust);

    /// Whether a direction lies on a station's apron, which is cleaned even where it has no dust. Set by
    /// `WorldStations`.
    std::function<bool(Vec3)> onApron;

    int Waiting() const { return queue.Count(); }
    /// How many strokes wait for the ground's saved state.
    int Held() const { return int(held.size()); }
    /// Kilograms of dust that the last stroke collected.
    double LastCollected() const { return lastCollected; }
    /// How long the last `Process` took, in milliseconds.
    float LastMilliseconds() const { return lastMilliseconds; }

    /// A stroke brought this many kilograms into its player's container or its storage.
    Event<const ToolStroke&, double> Collected;
    /// The crew must hear of a stroke of the local player or of a robot: when it is queued or, if its dust
    /// may not fit into the container, when it has been cleaned. Points are relative to the world's centre.
    Event<const CrewStroke&> LocalStroke;

private:
    struct HeldStroke {
        QueuedStroke stroke;
        WorldChunk* chunk; ///< whose saved state it waits for
    };
    struct Way;
    struct Budget;

    void ReleaseHeld(Budget& budget, FunctionRef<bool(const ToolStroke&)> wanted);
    void WorkOff(QueuedStroke stroke, Budget& budget);
    void Hold(QueuedStroke stroke, WorldChunk& chunk);
    void Finish(const QueuedStroke& stroke);
    void Tell(CrewStroke stroke);
    double RoomFor(const ToolStroke& stroke) const;
    bool MayNotFit(const ToolStroke& stroke) const;
    WorldChunk* UnloadedUnder(const Way& way) const;

    Way WayOf(const QueuedStroke& stroke) const;
    void AddPiece(Way& way, const CrewStroke& piece) const;
    int Clean(const QueuedStroke& stroke);
    /// Removes the dust under a stroke, updates what is drawn, and has its sections checked. Sets the
    /// stroke's `end` if the container gets full.
    int Sweep(Way& way);
    void ShowChange(const ChunkCells& cells, const CellRect& changed) const;

    VaelWorld& world;
    StrokeQueue queue;
    std::list<HeldStroke> held;
    double robotMilliseconds = 0; ///< how long robots' strokes may still be cleaned
    double lastCollected = 0;
    float lastMilliseconds = 0;
    std::unique_ptr<GroundDust> untouched;
    std::unique_ptr<DustSweeper> sweeper;
};
