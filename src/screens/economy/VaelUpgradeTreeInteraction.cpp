#include "screens/economy/VaelUpgradeTreeInteraction.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "screens/economy/VaelUpgradeTreeUI.h"
#include "services/text/VaelLoc.h"

void VaelUpgradeTreeInteraction::Offer(Prompts& prompts) {
    if (prompts.Pressed(VaelInput::Interact, VaelLoc::T("Upgrade matrix")))
        prompts.Player().Object().GetOrAdd<VaelUpgradeTreeUI>().Open();
}
