#include "play/conveyors/machines/VaelPackagerInteraction.h"
#include "play/conveyors/machines/MachineLoading.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"
#include "world/conveyors/WorldMachines.h"

void VaelPackagerInteraction::Offer(Prompts& prompts) {
    const VaelWalker& player = prompts.Player();
    StructureId id = StructureMark::Of(Object());
    if (!id || !player.world || player.handsFilledBy) return;
    if (std::string stop = player.world->machines.texts.OutfeedStop(id); !stop.empty()) prompts.Say(stop);
    OfferLoading(prompts, VaelLoc::T("Load packager"), id);
}
