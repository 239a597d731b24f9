#include "play/leisure/bunks/VaelBunkVolume.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "services/text/VaelLoc.h"

void VaelBunkVolume::Offer(Prompts& prompts) {
    constexpr float HighestStep = 1.5f; // metres of a bed above the player's middle; others need the ladder
    VaelWalker& player = prompts.Player();
    if (!bunks) return;
    VaelBunks::Lying lying = bunks->RestPose(bed);
    float above =
        Dot(Vec3(bunks->BedCentre(bed) - player.Object().ExactPosition()), bunks->Object().UpAxis());
    if (!player.Climbing() && above > HighestStep) return;
    if (prompts.Pressed(VaelInput::Interact, VaelLoc::T("Lie down")))
        player.Rest(lying.position, lying.rotation, lying.look);
}
