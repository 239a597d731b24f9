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

/// Packagers, pressure chambers, stone presses, catchers' and silos' way onto belts, and the power that
/// drives all of it. Owned by the world; main thread only. In a crew only the host's machines use things up
/// and make new ones; guests are told how they stand.
class WorldMachines : public Topic {
public:
    static constexpr double PackagerKg = 100; ///< that fit into a packager by hand
    static constexpr double Crumb = 1e-6;     ///< kilograms that aren't worth a capsule

    explicit WorldMachines(VaelWorld& world) : texts(world), world(world) {}

    /// The state of a machine or panel of the power grid; none for what takes no part in it.
    const VaelProductionState* ProductionOf(StructureId id) const;
    /// A cycle has ended.
    Event<StructureId> Cycled;

    MachineTexts texts;
    MachinePower power;
    Vec3 sun{0}; ///< towards it; the sky keeps this true

    // By a player's hands. The sentence says what went in, or why not.
    Answer MayLoad(PlayerId player, StructureId machine) const;
    Answer LoadPackager(PlayerId player, StructureId packager);
    Answer LoadProcessor(PlayerId player, StructureId machine);
    /// A whole capsule or none of it. It stays its owner's, whoever carries it.
    Answer FeedCarriedCapsule(PlayerId player, CapsuleId capsule, StructureId machine);
    double PackagerKilograms(StructureId id) const;

    /// The host's: a capsule has come to a machine's input by belt. True when it was taken in.
    bool FeedProcessor(StructureId machine, int input, CapsuleId capsule);

    // For the world
    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Step() override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    struct DustLoad;
    struct CapsuleFeed;
    struct Production;

    /// One of `production`, for loops over all of them.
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
    void SendDust(StorageId::Kind kind, StructureId id);
    void SendProduct(VaelProductionState& state);

    VaelWorld& world;
    std::map<StructureId, VaelProductionState> production;
    std::vector<Row> rows;              ///< in the same order; empty when they must be listed anew
    std::map<StructureId, int> turns;   ///< of the players' shares in silos
    double nextSending = 0, shared = 0; ///< game time
    bool begun = false;                 ///< a machine that stood still runs: power is shared anew
    // Used again and again
    std::vector<StructureId> senders;
    std::vector<StorageId> shares;
    std::vector<BeltId> outfeeds;
};
