#include "screens/audio/RadioInteraction.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "screens/audio/VaelRadioMenu.h"
#include "services/text/VaelLoc.h"

void RadioInteraction::Offer(Prompts& prompts) {
    if (prompts.Pressed(VaelInput::Interact, VaelLoc::T("Radio")))
        prompts.Player().Object().GetOrAdd<VaelRadioMenu>().Open();
}
