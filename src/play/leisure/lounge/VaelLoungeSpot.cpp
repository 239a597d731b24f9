#include "play/leisure/lounge/VaelLoungeSpot.h"
#include "play/leisure/lounge/VaelLoungePlayer.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "services/crew/VaelLobby.h"
#include "services/text/VaelLoc.h"

void VaelLoungeSpot::Offer(Prompts& prompts) {
    auto* player = prompts.Player().Object().Get<VaelLoungePlayer>();
    if (!player || (AtTable() && !eyes)) return;
    if (crewmate) return prompts.Say(VaelLoc::F("{0} is here", VaelLobby::PlayerName(crewmate.netId)));
    const char* title = !AtTable() ? VaelLoc::N("Sit down")
                        : Seated() ? VaelLoc::N("Play chess")
                                   : VaelLoc::N("Play air hockey");
    if (prompts.Pressed(VaelInput::Interact, VaelLoc::T(title))) player->Take(*this);
}

DVec3 VaelLoungeSpot::BodyPosition() const {
    constexpr float SolesBelow = 0.94f; // metres from the spot up to the player's middle
    return Object().ExactPosition() + DVec3(Object().UpAxis() * SolesBelow);
}
