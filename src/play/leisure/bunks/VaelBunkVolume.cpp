#include "play/leisure/bunks/VaelBunkVolume.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "services/text/VaelLoc.h"

void VaelBunkVolume::Offer(Prompts& prompts) {
    // Metres; a crewmate who is this near to where a player would lie has taken the bed.
    constexpr double InBed = 0.5;
    constexpr float HighestStep = 1.5f; // metres above the player's middle; higher beds need the ladder
    VaelWalker& player = prompts.Player();
    if (!bunks) return;
    VaelBunks::Lying lying = bunks->RestPose(bed);
    float above =
        Dot(Vec3(bunks->BedCentre(bed) - player.Object().ExactPosition()), bunks->Object().UpAxis());
    if (!player.Climbing() && above > HighestStep) return;
    std::string sleeper;
    ForEachRunning<VaelRemotePlayer>([&](const VaelRemotePlayer& crewmate) {
        if (Distance(crewmate.Object().ExactPosition(), lying.position) < InBed)
            sleeper = crewmate.DisplayName();
    });
    if (!sleeper.empty()) return prompts.Say(VaelLoc::F("{0} is here", sleeper));
    if (prompts.Pressed(VaelInput::Interact, VaelLoc::T("Lie down")))
        player.Rest(lying.position, lying.rotation, lying.look);
}
