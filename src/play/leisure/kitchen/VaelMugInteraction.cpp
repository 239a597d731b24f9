#include "play/leisure/kitchen/VaelMugInteraction.h"
#include "play/leisure/kitchen/VaelCoffee.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "services/text/VaelLoc.h"

void VaelMugInteraction::Offer(Prompts& prompts) {
    auto* coffee = prompts.Player().Object().Get<VaelCoffee>();
    if (!coffee || coffee->Holding() || coffee->HandsFull()) return;
    if (prompts.Pressed(VaelInput::Interact, VaelLoc::T("Pick up the mug"))) coffee->PickUp(mug);
}
