#include "screens/map/VaelMapInteraction.h"
#include "play/map/VaelCollectorGlobe.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "screens/map/VaelMapScreen.h"
#include "services/text/VaelLoc.h"

void VaelMapInteraction::Offer(Prompts& prompts) {
    if (globe && prompts.Target()) globe->AimAt(prompts.Target()->point);
    if (prompts.Pressed(VaelInput::Interact, VaelLoc::T("Vael map")))
        prompts.Player().Object().GetOrAdd<VaelMapScreen>().Open();
}
