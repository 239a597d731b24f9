#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "rules/records/Ids.h"
#include "services/text/Answer.h"

class VaelWorld;
struct VaelDepotSnapshot;
struct VaelProductionState;

/// What becomes of the dust, sand and stone in a machine that is taken down. Used by `WorldMachines`.
class MachineRemoval {
public:
    explicit MachineRemoval(VaelWorld& world) : world(world) {}

    /// Whether what a structure holds, as a full silo, keeps it from being removed.
    Answer May(StructureId id) const;
    /// Lays what a machine holds behind it, in capsules. What finds no room goes to the collector.
    void Spill(const VaelDepotSnapshot& machine, VaelProductionState& state);

private:
    Vec3 SpillPlace(const VaelDepotSnapshot& machine, int number) const;

    VaelWorld& world;
};
