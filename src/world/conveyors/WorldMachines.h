#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "rules/records/StorageId.h"
#include "services/crew/Machine.h"
#include "services/text/Answer.h"
#include "world/Topic.h"
#include "world/conveyors/MachinePower.h"
#include "world/conveyors/MachineTexts.h"
#include "world/conveyors/VaelProductionState.h"

#include <map>
#include <optional>
#include <span>
#include <vector>

class VaelWorld;
struct VaelDepotSnapshot;
struct VaelLooseDustSnapshot;

/// Runs packagers, pressure chambers and stone presses, puts what catchers, silos and robots' docks hold onto
/// belts, and shares out solar power. Owned by the world; main thread only. In a crew only the host's
/// machines use up dust and make capsules; guests receive their state.
class WorldMachines : public Topic {
public:
    static constexpr double PackagerKg = 100; ///< kilograms up to which players can fill a packager by hand
    static constexpr double Crumb = 1e-6;     ///< kilograms; amounts up to this don't count

    explicit WorldMachines(VaelWorld& world) : texts(world), world(world) {}

    /// The state of a machine or solar panel; null for structures that take no part in the power grid.
    const VaelProductionState* ProductionOf(StructureId id) const;
    /// Raised when a machine has finished a cycle.
    Event<StructureId> Cycled;

    MachineTexts texts;
    MachinePower power;
    Vec3 sun{0}; ///< the direction of the sun; the sky updates it

    // Loading by hand. A refusal says why; after loading, the answer says what went in.
    Answer MayLoad(PlayerId player, StructureId machine) const;
    Answer LoadPackager(PlayerId player, StructureId packager);
    Answer LoadProcessor(PlayerId player, StructureId machine);
    /// Feeds a machine the whole capsule that a player carries, or none of it. What was in it still belongs
    /// to the capsule's owner.
    Answer FeedCarriedCapsule(PlayerId player, CapsuleId capsule, StructureId machine);
    double PackagerKilograms(StructureId id) const;

    /// For the host: offers a machine the capsule that a belt has brought to an input. Returns whether it was
    /// taken in.
    bool FeedProcessor(StructureId machine, int input, CapsuleId capsule);

    // Called by the world
    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Step() override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    struct DustLoad;
    struct CapsuleFeed;
    struct Production;

    /// A machine or panel of `production` and where it stands, for loops over all of them.
    struct Row {
        VaelProductionState* state;
        Vec3 position;
    };
    std::span<const Row> Rows();
    void HearChange(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after);
    int KindOf(StructureId id) const;

    double RoomByHand(StructureId machine) const;
    Answer Load(PlayerId player, StructureId machine);
    double Pour(PlayerId player, const DustLoad& load);
    Answer Feed(PlayerId player, const CapsuleFeed& feed);
    void HearProduction(const Production& told);

    void Run(VaelProductionState& state, float seconds);
    void Start(VaelProductionState& state);
    bool SendDust(StorageId::Kind kind, StructureId id);
    void SendProduct(VaelProductionState& state);

    VaelWorld& world;
    std::map<StructureId, VaelProductionState> production;
    std::vector<Row> rows;            ///< all of `production`, in order; empty when they must be listed anew
    std::map<StructureId, int> turns; ///< for silos: decides whose share is sent next
    /// Game times: when capsules are next put onto belts, and when power was last shared out.
    double nextSending = 0, shared = 0;
    bool begun = false;     ///< a machine has just started: share out the power at once
    size_t firstSender = 0; ///< the structure after the last one that sent dust: its turn comes first
    // Lists that keep their memory from frame to frame
    std::vector<std::pair<StorageId::Kind, StructureId>> senders;
    std::vector<StructureId> found;
    std::vector<StorageId> shares;
    std::vector<BeltId> outfeeds;
};
