#include "screens/leisure/VaelHockeyScreen.h"
#include "engine/core/Application.h"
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
        VaelWorkshopKit::Hints hints;
        if (VaelInput::PadInHand())
            hints.push_back({{VaelInput::P(VaelInput::PadButton::LS)}, VaelLoc::T("Move the mallet")});
        else
            hints.push_back({{Application::Mobile() ? std::string(VaelLoc::T("DRAG")) : "MOUSE"},
                             VaelLoc::T("Move the mallet")});
        hints.push_back({{VaelInput::Interact.Label()}, VaelLoc::T("Leave the table")});
        return hints;
    });
}
