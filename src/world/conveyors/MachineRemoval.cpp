#include "world/conveyors/MachineRemoval.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/building/VaelFoundationModule.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldDeposits.h"
#include "world/conveyors/WorldBelts.h"
#include "world/conveyors/WorldMachines.h"
#include "world/ground/WorldGround.h"
#include "world/tools/WorldStorages.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr double Crumb = 1e-6;                       // kilograms that aren't worth a capsule
constexpr float SpillGap = 0.7f, SpillBehind = 0.9f; // metres between spilled capsules, and to the machine
constexpr int SpillRow = 10;
constexpr int MostTried = 100; // places; beyond them, capsules would lie too far from their machine
/// Metres. A deck that is higher above the machine's foot and the ground than this is an upper floor.
constexpr float HighestStep = 2.5f;

int CapsulesIn(const VaelProductionState& state) {
    double count = 0;
    for (size_t slot = 0; slot < state.stores.size(); slot++) {
        for (const PlayerShare& share : state.stores[slot])
            count += std::ceil(share.kilograms / UnitKilograms(state.spec->slots[slot].cargo) - Crumb);
    }
    return int(count);
}

} // namespace

Answer MachineRemoval::May(StructureId id) const {
    if (double holds = world.machines.PackagerKilograms(id); holds > Crumb)
        return Answer::No(
            VaelLoc::F("Let the packager send its {0:0.#} kg out on its belt before removing it.", holds));
    if (double holds = world.storages.Kilograms(StorageId::Kind::Silo, id); holds > Crumb)
        return Answer::No(VaelLoc::F(
            "Let the silo send its {0:0.#} kg out on its belts before removing the garage.", holds));
    const VaelProductionState* state = world.machines.ProductionOf(id);
    if (state && state->spec && CapsulesIn(*state) > world.capsules.Room())
        return Answer::No(
            VaelLoc::T("This moon is full of capsules: there is no room for what the machine holds."));
    return Answer::Yes();
}

/// Spilled capsules lie in rows of ten behind the machine, on whatever deck is there, or on the ground.
Vec3 MachineRemoval::SpillPlace(const VaelDepotSnapshot& machine, int number) const {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(machine.kind);
    WorldStructures::Pose pose = world.structures.PoseOf(machine);
    float behind = definition->halfFootprint.y + SpillBehind + float(number / SpillRow) * SpillGap;
    Vec3 aim =
        pose.position +
        pose.rotation * Vec3((float(number % SpillRow) - (SpillRow - 1) / 2.0f) * SpillGap, 0, -behind);
    Vec3 up = Normalize(aim), place = up * world.ground.MeshGround(up);
    float highest = std::max(Length(aim), Length(place)) + HighestStep;
    world.belts.StructuresNear(aim, HighestStep + Distance(aim, place), [&](const BuiltPiece& piece) {
        if (!piece.module || !piece.module->Deck()) return;
        Vec3 local = piece.Placed().ToLocal(aim);
        if (!piece.module->Contains({local.x, local.z})) return;
        Vec3 top =
            piece.Placed().ToWorld({local.x, piece.module->SurfaceHeight({local.x, local.z}), local.z});
        if (Length(top) > Length(place) && Length(top) < highest) place = top;
    });
    return place;
}

void MachineRemoval::Spill(const VaelDepotSnapshot& machine, VaelProductionState& state) {
    int number = 0;
    std::vector<const VaelDroppedCanister*> there;
    auto next = [&] { // leaves out places where capsules lie already, or something stands
        Vec3 place;
        bool free;
        do {
            place = SpillPlace(machine, number++);
            world.capsules.NearbyCapsules(place, SpillGap / 2, there);
            free = there.empty() && !world.capsules.falling.InWay(place);
        } while (!free && number < MostTried);
        return place;
    };
    for (size_t slot = 0; slot < state.stores.size(); slot++) {
        VaelCargo cargo = state.spec->slots[slot].cargo;
        for (PlayerShare& share : std::exchange(state.stores[slot], {})) {
            while (share.kilograms > Crumb) {
                Vec3 place = next();
                double kilograms = std::min(share.kilograms, UnitKilograms(cargo));
                if (!world.capsules.MakeCapsule({.owner = share.player,
                                                 .kilograms = kilograms,
                                                 .capacity = UnitKilograms(cargo),
                                                 .position = place,
                                                 .up = Normalize(place),
                                                 .cargo = cargo}))
                    world.deposits.PayCatch(share.player, kilograms, cargo);
                share.kilograms -= kilograms;
            }
        }
    }
}
