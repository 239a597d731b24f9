#include "world/conveyors/MachineTexts.h"
#include "engine/core/Time.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldCapsules.h"
#include "world/conveyors/WorldBelts.h"
#include "world/conveyors/WorldMachines.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldStorages.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

/// Whether a capsule waits at a belt's beginning, with no room for another behind it.
bool Backed(const WorldBelts& belts, BeltId belt) {
    const BeltTraffic::Lane* lane = belts.Traffic().Find(BeltWay(belt));
    return lane && !lane->riders.empty() && lane->riders.back().distance < BeltTraffic::Spacing &&
           !lane->riders.back().moving;
}

} // namespace

std::string_view MachineTexts::CargoName(VaelCargo cargo) {
    if (cargo == VaelCargo::Sand) return VaelLoc::T("vael sand");
    return cargo == VaelCargo::Stone ? VaelLoc::T("vael stone") : VaelLoc::T("vael dust");
}
std::string_view MachineTexts::CargoShortName(VaelCargo cargo) {
    if (cargo == VaelCargo::Sand) return VaelLoc::T("sand");
    return cargo == VaelCargo::Stone ? VaelLoc::T("stone") : VaelLoc::T("dust");
}

std::string MachineTexts::OutfeedStop(StructureId id) const {
    const VaelProductionState* state = world.machines.ProductionOf(id);
    int output = state && state->spec ? state->spec->Output() : -1;
    double holds = output >= 0 ? state->Stored(output) : 0;
    for (auto& storage : StorageId::Kinds()) {
        if (storage.sendsToBelts) holds += world.storages.Kilograms(storage.kind, id);
    }
    if (holds <= WorldMachines::Crumb) return {};

    std::vector<BeltId> belts;
    world.belts.Outfeeds(id, belts);
    if (belts.empty()) {
        return output >= 0 ? VaelLoc::F("Connect a belt to the {0} output", VaelLoc::T(state->spec->product))
                           : std::string(VaelLoc::T("Connect a conveyor belt to its outfeed"));
    }
    // It can go on working if there is room for more. A press only makes whole batches.
    bool whole = output >= 0 && state->spec->patience <= 0;
    double least = whole ? state->spec->BatchKilograms() - WorldMachines::Crumb : WorldMachines::Crumb;
    if (output >= 0 && state->Room(output) > least) return {};
    if (std::ranges::all_of(belts, [&](BeltId belt) { return Backed(world.belts, belt); })) {
        return output >= 0 ? VaelLoc::F("The {0} output belt is full",
                                        CargoShortName(state->spec->slots[size_t(output)].cargo))
                           : std::string(VaelLoc::T("The outfeed belt is full"));
    }
    bool packs = world.capsules.Room() > 0 && world.progress.MayChange();
    return packs ? std::string() : std::string(VaelLoc::T("Could not pack a capsule"));
}

std::string MachineTexts::Status(StructureId id) const {
    const VaelProductionState* state = world.machines.ProductionOf(id);
    if (state && state->powerStatus) return std::string(VaelLoc::T(state->powerStatus));
    if (state && Time::Now() < state->misfit.until)
        return VaelLoc::F("A {0} capsule is waiting at the {1} input", CargoName(state->misfit.cargo),
                          CargoShortName(state->misfit.wanted));
    return OutfeedStop(id);
}

std::string MachineTexts::ProcessorActivity(StructureId id) const {
    const VaelProductionState* state = world.machines.ProductionOf(id);
    if (!state || !state->spec) return {};
    if (std::string status = Status(id); !status.empty()) return status;
    const ProcessorSpec& spec = *state->spec;
    if (!state->running) {
        for (int input = 0; input < spec.Inputs(); input++) {
            if (state->Stored(input) < state->Capacity(spec.Inputs() + input))
                return std::string(VaelLoc::T(spec.slots[size_t(input)].missing));
        }
        return std::string(VaelLoc::T("Ready"));
    }
    if (state->power < VaelProductionState::FullPower)
        return VaelLoc::F("Low power: running at {0}%", std::nearbyint(state->power * 100));
    return std::string(VaelLoc::T(spec.works));
}
