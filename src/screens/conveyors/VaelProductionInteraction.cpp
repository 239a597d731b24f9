#include "screens/conveyors/VaelProductionInteraction.h"
#include "play/conveyors/machines/MachineLoading.h"
#include "play/conveyors/machines/VaelPowerLinks.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "screens/conveyors/VaelProductionPanel.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"
#include "world/conveyors/WorldMachines.h"

void VaelProductionInteraction::Offer(Prompts& prompts) {
    const VaelWalker& player = prompts.Player();
    StructureId id = StructureMark::Of(Object());
    const VaelProductionState* state = player.world ? player.world->machines.ProductionOf(id) : nullptr;
    bool building = VaelInput::BuildToolInHand();
    if (!state || (state->panel && !building)) return;
    player.Object().GetOrAdd<VaelProductionPanel>().Show(*player.world, *state, building);
    if (building) player.Object().GetOrAdd<VaelPowerLinks>().LookAt(id);
    bool takesDust = ProcessorSpec::InputFor(state->kind, VaelCargo::Dust) >= 0;
    if (takesDust && !player.handsFilledBy) OfferLoading(prompts, VaelLoc::T("Load dust"), id);
}

std::string VaelProductionInteraction::Wants(const VaelDroppedCanister& capsule) const {
    const auto* world = Object().InParents<VaelWorld>();
    const VaelProductionState* state =
        world ? world->machines.ProductionOf(StructureMark::Of(Object())) : nullptr;
    if (!state || ProcessorSpec::InputFor(state->kind, capsule.cargo) < 0) return {};
    std::string_view name = BuildCatalogue::Find(state->kind)->displayName;
    return VaelLoc::F("Feed the {0}", VaelLoc::Lower(VaelLoc::T(name)));
}

Answer VaelProductionInteraction::Take(VaelWalker& player, const VaelDroppedCanister& capsule) {
    return player.world->machines.FeedCarriedCapsule(player.UpgradePlayer(), capsule.id,
                                                     StructureMark::Of(Object()));
}
