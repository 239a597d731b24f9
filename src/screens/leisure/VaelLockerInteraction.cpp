#include "screens/leisure/VaelLockerInteraction.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "screens/leisure/VaelLockerLookUI.h"
#include "services/text/VaelLoc.h"

void VaelLockerInteraction::Offer(Prompts& prompts) {
    if (prompts.Pressed(VaelInput::Interact, VaelLoc::T("Your astronaut")))
        prompts.Player().Object().GetOrAdd<VaelLockerLookUI>().Open();
}
