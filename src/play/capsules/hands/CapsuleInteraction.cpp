#include "play/capsules/hands/CapsuleInteraction.h"
#include "play/capsules/hands/VaelDustCanisterInteraction.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldCapsules.h"

float CapsuleInteraction::Reach(const VaelWalker& player) const {
    return player.world ? player.world->capsules.CapsuleReach(player.UpgradePlayer()) : reach;
}

void CapsuleInteraction::Offer(Prompts& prompts) {
    auto* hands = prompts.Player().Object().Get<VaelDustCanisterInteraction>();
    auto* view = Object().Get<VaelDustCanisterView>();
    if (hands && view) hands->OfferAimed(prompts, *view);
}
