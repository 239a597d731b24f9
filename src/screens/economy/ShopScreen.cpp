#include "screens/economy/ShopScreen.h"
#include "play/player/LocalPlayer.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"

void ShopScreen::OnOpened() {
    panel.Clear();
    WorldOf(*this)->crew.Refused.Add(this, &ShopScreen::TellOfRefusal);
}

void ShopScreen::OnClosed() {
    if (VaelWorld* world = WorldOf(*this)) world->crew.Refused.Remove(this, &ShopScreen::TellOfRefusal);
}

void ShopScreen::TellOfRefusal(uint32_t) {
    UiKit::Sounds()(VaelSound::UiError, 0.8f);
    panel.Say(std::string(VaelLoc::T("It didn't work. Perhaps a crewmate was quicker.")), true,
              MessageSeconds);
    Refresh();
}
