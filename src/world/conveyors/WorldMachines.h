#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "rules/records/Ids.h"
#include "rules/records/VaelCargo.h"
#include "services/crew/PlayerId.h"
#include "services/text/Answer.h"

#include <array>
#include <map>
#include <string>
#include <vector>

class VaelWorld;
struct VaelLooseDustSnapshot;

/// Packagers, pressure chambers, stone presses, catchers' and silos' way onto belts, and the power that
/// drives all of it. Owned by the world; main thread only. In a crew only the host's machines use things up
/// and make new ones; guests are told how they stand.
class WorldMachines {
public:
    explicit WorldMachines(VaelWorld& world) : world(world) {}

    /// What each player has in one slot of a machine, kilograms.
    using Store = std::map<PlayerId, double>;

    /// A machine or panel of the power grid as it stands now.
    struct State {
        StructureId id;
        int kind = 0;
        bool running = false;
        float progress = 0; ///< of its cycle, 0 to 1
        float power = 0;    ///< share of what it wants
        double charge = 0;  ///< kWh in a panel's battery
        int cycles = 0;     ///< finished since it was made or loaded
        std::vector<Store> stores;
        std::string status; ///< what blocks it, translated; empty: nothing
    };
    /// Made when it is first asked for; none for what takes no part in the grid.
    const State* ProductionOf(StructureId id);

    /// A cycle has ended.
    Event<StructureId> Cycled;

    // By a player's hands. The sentence says what went in, or why not.
    Answer LoadPackager(PlayerId player, StructureId packager);
    Answer LoadProcessor(PlayerId player, StructureId machine);
    Answer FeedCarriedCapsule(PlayerId player, CapsuleId capsule, StructureId machine);
    double PackagerKilograms(StructureId id) const;

    /// The host's: a capsule has come to a machine's input by belt. True when it was taken in.
    bool FeedProcessor(StructureId machine, int input, CapsuleId capsule);

    /// Whether what it holds, as a full silo, keeps it from being removed.
    Answer MayRemove(StructureId id) const;
    /// The host's, before a machine is removed: what it holds lies beside it in capsules. False when there is
    /// no room for them.
    bool Spill(StructureId id);

    // For the world
    void Listen();
    void Restore(const VaelLooseDustSnapshot& from);
    void Step();
    void Snapshot(VaelLooseDustSnapshot& to) const;

private:
    VaelWorld& world;
};
