#include "play/player/stats/VaelPlayerStats.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "play/leisure/lounge/VaelLoungePlayer.h"
#include "play/onboarding/VaelCinematicHud.h"
#include "play/onboarding/VaelEnding.h"
#include "play/player/walker/VaelWalker.h"
#include "ui/screen/Screen.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

namespace {

// In which the display gives way to a screen, and comes back: as long as a screen takes to darken the game.
// The display darkens the picture, too. If it vanished at once, the picture would flash whenever a menu opens
// and whenever it closes. More than three flashes within a second can cause epileptic seizures.
constexpr float FadeSeconds = 0.12f;

} // namespace

bool VaelPlayerStats::DisplayHidden() {
    return VaelCinematicHud::Hiding() || VaelEnding::Playing() || Screen::TakesAll();
}

float VaelPlayerStats::HudOpacity() const {
    if (VaelCinematicHud::Hiding() || VaelEnding::Playing()) return 0;
    const auto* walker = Object().Get<VaelWalker>();
    return walker && walker->world && walker->world->ground.Ready() ? 1 - covered : 0;
}

void VaelPlayerStats::FadeWithHud(Canvas& canvas) { hudGroups.push_back(canvas.Object().GetOrAdd<Group>()); }

// Sets the opacity right before drawing, so that the display doesn't flash up in the frame in which a map
// opens.
void VaelPlayerStats::OnCreated() { Canvas::BeforeDrawing().Add(this, &VaelPlayerStats::ApplyHudVisibility); }
void VaelPlayerStats::OnDisabled() { SetAlpha(1); }

void VaelPlayerStats::ApplyHudVisibility() {
    const auto* walker = Object().Get<VaelWalker>();
    const auto* lounge = Object().Get<VaelLoungePlayer>();
    bool plays = lounge && lounge->Spot() && lounge->Spot()->AtTable();
    bool hidden = plays || (walker && (walker->Survey() || walker->Overview()));
    // `SeesDisplay` would stay false until the press that closed a screen has ended.
    bool covers = (Screen::Topmost() && Screen::TakesAll()) || (walker && walker->Travelling());
    shown = MoveTowards(shown, covers ? 0 : 1, Time::UnscaledDelta() / FadeSeconds);
    SetAlpha(hidden ? 0 : shown * HudOpacity());
}

void VaelPlayerStats::SetAlpha(float alpha) {
    std::erase_if(hudGroups, [](const Ref<Group>& group) { return !group; });
    for (Group* group : hudGroups) {
        group->SetAlpha(alpha);
        group->SetTakesPointer(alpha > 0);
        group->SetInteractable(alpha > 0);
    }
}
