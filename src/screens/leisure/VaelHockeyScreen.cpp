#include "screens/leisure/VaelHockeyScreen.h"
#include "play/leisure/lounge/VaelLoungePlayer.h"
#include "services/text/VaelLoc.h"
#include "ui/workshop/VaelWorkshopKit.h"

VaelHockeyScreen::VaelHockeyScreen() {
    takes = Share::Hands; // the mouse stays locked: it moves the mallet
    shade = 0;
}

void VaelHockeyScreen::OnStart() {
    if (auto* player = Object().Get<VaelLoungePlayer>()) player->AtTable.Add(this, &VaelHockeyScreen::Come);
}

void VaelHockeyScreen::Come(VaelLoungeSpot& spot) {
    if (!spot.Seated()) Open();
}

void VaelHockeyScreen::OnClosed() {
    if (auto* player = Object().Get<VaelLoungePlayer>()) player->Leave();
}

bool VaelHockeyScreen::Lasts() {
    const auto* player = Object().Get<VaelLoungePlayer>();
    return player && player->Spot();
}

void VaelHockeyScreen::Build() {
    VaelWorkshopKit kit;
    kit.KeyRow(Stage(), [] {
        return VaelWorkshopKit::Hints{{{VaelInput::Interact.Label()}, VaelLoc::T("Leave the table")}};
    });
}
