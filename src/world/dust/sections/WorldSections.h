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
/// checks that complete them and have them paid. A section only ever goes from open to completed, or to empty
/// when it has nothing to clean. Only a guest's may open again, when the host knows that it has dust. Owned
/// by the world; main thread only.
class WorldSections : public Topic {
public:
    explicit WorldSections(VaelWorld& world);
    ~WorldSections();

    /// The region grid; none before the ground's start has it. Shared with workers.
    const std::shared_ptr<const VaelRegions>& Regions() const { return regions; }
    /// Takes the grid, and the states of a save or none.
    void Begin(std::shared_ptr<const VaelRegions> grid, std::span<const VaelRegionState> saved);
    /// Carries over the states of a save that was made when regions had their first, uneven borders.
    std::vector<VaelRegionState> Migrate(std::span<const VaelRegionState> old) const;
    /// Turns the regions under stations into empty sections, once the stations stand.
    void FinishStationGround(std::span<const int> under);

    /// All states by region. The shared ones never change: the next change makes others.
    std::span<const VaelRegionState> States() const { return *states; }
    std::shared_ptr<const std::vector<VaelRegionState>> SharedStates() const { return states; }
    VaelRegionState State(int region) const;
    bool IsOpen(int region) const { return State(region) == VaelRegionState::Open; }
    int CompletedCount() const { return completed; }
    int EmptyCount() const { return empty; }
    bool AnyFinished() const { return completed + empty > 0; }
    bool IsStationGround(int region) const { return Flag(stationGround, region); }

    /// How much of a region's dust was gone at its last check, 0 to 1.
    float Progress(int region) const;

    /// Regions in which cleaning has left a mark.
    bool IsTouched(int region) const { return Flag(touched, region); }
    void MarkTouched(int region);
    /// The touched regions that are still open, for saving.
    std::vector<int> TouchedOpen() const;
    /// Finds them again for a save that doesn't list them, in the coarse pictures of its chunks; `coarse`
    /// gives none for a chunk without one.
    void RestoreTouched(const std::function<const CoarseDust*(int chunk)>& coarse);

    /// Has the open regions within some metres of a place checked soon: somebody cleans there.
    void QueueChecks(Vec3 direction, float metres);
    /// The same for all open regions that lie under the mask of a chunk: it has been cleaned while nobody
    /// could check.
    void QueueChunk(const WorldChunk& chunk);
    /// Lets a region that waits for its check pass the others: a player looks at its share.
    void CheckFirst(int region);
    /// One step of the check that runs, or the start of the next one.
    void Step() override;
    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;
    /// Measures a region now; true when it is complete afterwards.
    bool Evaluate(int region);

    /// Marks an open region completed, or empty, with everything that follows. Without a cleaner, whoever
    /// cleaned there last counts as one. `told`: a crewmate said so, and has paid it.
    void Commit(int region, bool nothingToClean, PlayerId cleaner = {}, bool told = false);
    /// Completes all open regions but one at once. Nobody is paid for them, or hears of a completed one.
    /// Returns how many.
    int FinishAllBut(int kept);
    Event<int> RegionCompleted;       ///< raised for a region that had dust
    Event<int, bool> RegionCommitted; ///< region, nothing to clean
    Event<int> RegionReopened;        ///< at a guest, who was wrong
    Event<int> RegionTouched;         ///< cleaning has left its first mark there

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
    std::vector<Standing> finished; ///< for the host's crew, which isn't told yet
    struct Claim {
        PlayerId player;
        int region;
        double until; ///< unscaled time
    };
    std::vector<Claim> claims; ///< of guests, whose strokes aren't laid yet
    Flags stationGround, touched;

    struct Measured {
        float initial = 0, remaining = 0; ///< in samples of full dust
        bool current = false;             ///< nothing was cleaned there since
    };
    std::vector<Measured> measured;
    std::deque<int> checks, swept; ///< regions that wait for a check, and those where somebody cleans now
    bool sweptLast = false;
    Flags queued;          ///< in which `Queue` each waits
    int lookedForBare = 0; ///< the regions below it were looked at since the world's start
    Routine check;
    double nextCheck = 0, nextFinished = 0; ///< unscaled time
};
