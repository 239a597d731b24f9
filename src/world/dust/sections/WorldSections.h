#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/maths/Vector.h"
#include "engine/tasks/Routine.h"
#include "rules/records/VaelChunkSnapshot.h"
#include "rules/regions/VaelRegionState.h"
#include "services/crew/Machine.h"
#include "services/crew/PlayerId.h"
#include "world/Topic.h"

#include <deque>
#include <functional>
#include <memory>
#include <span>
#include <vector>

class VaelRegions;
class VaelWorld;
struct VaelLooseDustSnapshot;
struct WorldChunk;

/// The regions of the moon as sections to clean: which are open, how much dust they had and have, and the
/// checks that complete them and have them paid. A section goes from open to completed, or to empty if it has
/// nothing to clean. It opens again only in a guest's world, when the host says that it still has dust. Owned
/// by the world; main thread only.
class WorldSections : public Topic {
public:
    explicit WorldSections(VaelWorld& world);
    ~WorldSections();

    /// The region grid; null until the ground's start has loaded it. Shared with workers.
    const std::shared_ptr<const VaelRegions>& Regions() const { return regions; }
    /// Sets the grid and the saved states of its regions. Regions without one are open.
    void Begin(std::shared_ptr<const VaelRegions> grid, std::span<const VaelRegionState> saved);
    /// Converts the states of an old save, whose regions have other borders.
    std::vector<VaelRegionState> Migrate(std::span<const VaelRegionState> old) const;
    /// Turns the regions under stations into empty sections, once the stations stand.
    void FinishStationGround(std::span<const int> under);

    /// The states of all regions. The shared array never changes: each change of a state makes a new one.
    std::span<const VaelRegionState> States() const { return *states; }
    std::shared_ptr<const std::vector<VaelRegionState>> SharedStates() const { return states; }
    VaelRegionState State(int region) const;
    bool IsOpen(int region) const { return State(region) == VaelRegionState::Open; }
    int CompletedCount() const { return completed; }
    int EmptyCount() const { return empty; }
    bool AnyFinished() const { return completed + empty > 0; }
    bool IsStationGround(int region) const { return Flag(stationGround, region); }

    /// How much of a region's dust was gone at its last check, 0 to 1; always 1 if the region is finished.
    float Progress(int region) const;

    /// Whether some of the region's dust has been cleaned.
    bool IsTouched(int region) const { return Flag(touched, region); }
    void MarkTouched(int region);
    /// The touched regions that are still open, for saving.
    std::vector<int> TouchedOpen() const;
    /// Finds the touched regions of a save that doesn't list them, from the coarse pictures of its chunks.
    /// `coarse` returns null for a chunk without one.
    void RestoreTouched(const std::function<const CoarseDust*(int chunk)>& coarse);

    /// Has the open regions within about `metres` of a place checked soon, because dust was cleaned there.
    void QueueChecks(Vec3 direction, float metres);
    /// Has the open regions in the middle of a chunk and under its cleaned pages checked, unless their last
    /// check still holds. Called when the chunk comes near or its saved state is loaded, since its dust may
    /// only have been known roughly before.
    void QueueChunk(const WorldChunk& chunk);
    /// Moves a region that waits for its check ahead of most others, because a player is looking at its
    /// progress.
    void CheckFirst(int region);
    /// Continues the running check or starts the next one, and sends the crew the regions that were finished.
    void Step() override;
    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;
    /// Measures a region at once. Returns whether that finished it.
    bool Evaluate(int region);

    /// Marks an open region as completed or empty, and has a completed one paid and credited. Without
    /// `cleaner`, the player who cleaned there last is paid, or else the one at this computer. `told` means
    /// that the host has sent the new state, and has paid already.
    void Commit(int region, bool nothingToClean, PlayerId cleaner = {}, bool told = false);
    /// Completes all open regions at once, except for `kept`, without pay and without raising
    /// `RegionCompleted`. Returns how many.
    int FinishAllBut(int kept);
    Event<int> RegionCompleted;       ///< raised for a region that had dust
    Event<int, bool> RegionCommitted; ///< the region, and whether it had nothing to clean
    Event<int> RegionReopened;        ///< only in a guest's world: the host says that it still has dust
    Event<int> RegionTouched;         ///< a region now counts as touched

private:
    struct Cleared;
    struct Standing {
        int32_t region = 0;
        VaelRegionState state = VaelRegionState::Open;
        template <class V> void Visit(V& v) {
            v(region, state);
            v.Check(state <= VaelRegionState::Empty, "Section");
        }
    };
    struct StandingList;

    // In a crew
    void Judge(PlayerId player, int region);
    void JudgeClaims();
    void TellStanding(std::span<const int32_t> regions, Machine to);
    void Take(const Standing& told);
    void Reopen(int region);

    using Flags = std::vector<uint8_t>;
    static bool Flag(const Flags& flags, int region) {
        return region >= 0 && region < int(flags.size()) && flags[size_t(region)];
    }

    void SetState(int region, VaelRegionState state);
    enum Queue : uint8_t { None, Waits, Swept };
    void QueueCheck(int region, Queue into = Waits);
    bool MayBeBare(int region) const;
    void QueueBareNeighbours(int region);
    void FindBare();
    Routine Measure(int region);
    void RefreshChunks(int region);

    VaelWorld& world;
    std::shared_ptr<const VaelRegions> regions;
    std::shared_ptr<const std::vector<VaelRegionState>> states =
        std::make_shared<std::vector<VaelRegionState>>();
    int completed = 0, empty = 0;
    std::vector<Standing> finished; ///< regions that the host must still tell its guests about
    struct Claim {
        PlayerId player;
        int region;
        double until; ///< when the claim stops waiting for the player's strokes; unscaled time
    };
    std::vector<Claim> claims; ///< of guests; their strokes may still be on their way
    Flags stationGround, touched;

    struct Measured {
        float initial = 0, remaining = 0; ///< the dust at all measured points, 0 to 1 each, added up
        bool current = false;             ///< measured, and nothing was cleaned there since
    };
    std::vector<Measured> measured;
    /// Regions that wait for a check. Those in `swept` come sooner: tools have just cleaned there, or a
    /// player is looking at their progress.
    std::deque<int> checks, swept;
    bool sweptLast = false;
    Flags queued;          ///< by region: the `Queue` in which it waits
    int lookedForBare = 0; ///< `FindBare` has been through all regions below this one
    Routine check;
    /// Unscaled time: when the next check may begin, and when finished regions may next be sent.
    double nextCheck = 0, nextFinished = 0;
};
