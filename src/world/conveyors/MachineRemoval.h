#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "rules/records/Ids.h"
#include "services/text/Answer.h"

class VaelWorld;
struct VaelDepotSnapshot;
struct VaelProductionState;

/// Deals with the dust, sand and stone in a machine that is removed. Used by `WorldMachines`.
class MachineRemoval {
public:
    explicit MachineRemoval(VaelWorld& world) : world(world) {}

    /// Whether a structure can be removed with what it holds. A garage whose silo still has dust, for one,
    /// can't.
    Answer May(StructureId id) const;
    /// Puts what a machine holds into capsules behind it. What finds no room goes to the stations' store.
    void Spill(const VaelDepotSnapshot& machine, VaelProductionState& state);

private:
    Vec3 SpillPlace(const VaelDepotSnapshot& machine, int number) const;

    VaelWorld& world;
};
