#include "screens/economy/VaelSupplyWallInteraction.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "screens/economy/VaelSupplyWallScreen.h"
#include "services/text/VaelLoc.h"

void VaelSupplyWallInteraction::Offer(Prompts& prompts) {
    if (!prompts.Pressed(VaelInput::Interact, VaelLoc::T("Supply wall: tools and gear"))) return;
    auto& screen = prompts.Player().Object().GetOrAdd<VaelSupplyWallScreen>();
    screen.wall = Object().Get<VaelSupplyWall>();
    screen.Open();
}
