#include "screens/vehicles/GarageInteraction.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/garage/VaelGarage.h"
#include "screens/vehicles/VaelGarageMenu.h"
#include "services/text/VaelLoc.h"

void GarageInteraction::Offer(Prompts& prompts) {
    const auto* garage = Object().InParents<VaelGarage>();
    if (!garage || !garage->World() || !prompts.Pressed(VaelInput::Interact, VaelLoc::T("Garage"))) return;
    auto& screen = prompts.Player().Object().GetOrAdd<VaelGarageMenu>();
    screen.garage = garage->Id();
    screen.Open();
}
