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

/// The cleaning strokes that wait, and cleaning them: what they take from the ground goes into containers, to
/// the gram. Owned by the world; main thread only.
class WorldStrokes : public Topic {
public:
    static constexpr float SmallestHead = 0.05f, LargestHead = 12; ///< metres
    /// What counts for a tool's head that claims to be this wide or deep.
    static constexpr float HeadSize(float metres) {
        return metres < SmallestHead ? SmallestHead : metres > LargestHead ? LargestHead : metres;
    }

    explicit WorldStrokes(VaelWorld& world);
    ~WorldStrokes();

    /// False when it is refused; then nothing is cleaned and `cleaned` is never called.
    bool Queue(const ToolStroke& stroke);
    void Listen() override;
    void Step() override;
    /// Cleans waiting strokes within the frame's budget, or all of them.
    void Process(bool all);
    /// Cleans everything that waits, crewmates' joined strokes too.
    void CompletePending();

    /// Clears the ground along a round-ended way at once, without collecting anything; `width` in metres,
    /// points in the scene. Returns how many cells changed.
    int CleanStroke(Vec3 from, Vec3 to, float width, float dose);
    int CleanAt(Vec3 point, float width, float dose) { return CleanStroke(point, point, width, dose); }

    /// Lowers one page of a chunk to the dust that is left on the host's ground; never raises any. Returns
    /// how many cells changed.
    int LowerPage(int chunk, int page, std::span<const uint8_t> dust);

    /// Whether a direction lies on a station's apron, which is cleaned even where it has no dust;
    /// `WorldStations` answers.
    std::function<bool(Vec3)> onApron;

    int Waiting() const { return queue.Count(); }
    /// Strokes that wait for the ground's saved state.
    int Held() const { return int(held.size()); }
    /// Kilograms that the last stroke collected.
    double LastCollected() const { return lastCollected; }
    /// How long the last `Process` took.
    float LastMilliseconds() const { return lastMilliseconds; }

    /// A stroke brought this many kilograms into its player's container or its storage.
    Event<const ToolStroke&, double> Collected;
    /// A stroke of the local player or of a robot was queued; points relative to the world's centre.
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
    WorldChunk* UnloadedUnder(const Way& way) const;

    Way WayOf(const QueuedStroke& stroke) const;
    void AddPiece(Way& way, const CrewStroke& piece) const;
    int Clean(const QueuedStroke& stroke);
    /// Takes the dust of a way, and has the rest of the world follow.
    int Sweep(Way& way);
    void ShowChange(const ChunkCells& cells, const CellRect& changed) const;

    VaelWorld& world;
    StrokeQueue queue;
    std::list<HeldStroke> held;
    double robotMilliseconds = 0; ///< that robots may still use
    double lastCollected = 0;
    float lastMilliseconds = 0;
    std::unique_ptr<GroundDust> untouched;
    std::unique_ptr<DustSweeper> sweeper;
};
