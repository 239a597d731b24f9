#include "screens/hud/capsules/CapsuleHud.h"
#include "play/capsules/hands/VaelDustCanisterInteraction.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "screens/hud/overlay/VaelOverlayCanvas.h"
#include "screens/hud/popup/VaelMoneyPopup.h"

static constexpr Colour OverCapsule{1, 0.7f, 0.3f, 1};

void CapsuleHud::OnStart() {
    auto* hands = Object().Get<VaelDustCanisterInteraction>();
    if (!hands) return;
    hands->Gained.Add(this, &CapsuleHud::ShowGain);
    VaelOverlayCanvas::AddCrosshair(*this, [this]() -> std::optional<Colour> {
        auto* hands = Object().Get<VaelDustCanisterInteraction>();
        if (!hands || !hands->HasTarget()) return {};
        auto* display = Object().Get<VaelPlayerStats>();
        return OverCapsule.WithAlpha(display ? display->HudOpacity() : 1);
    });
}

void CapsuleHud::OnDestroyed() { VaelOverlayCanvas::RemoveCrosshair(*this); }

void CapsuleHud::ShowGain(DVec3 place, std::string_view words, bool money) {
    VaelMoneyPopup::Spawn(place, Normalize(Vec3(place)), words, money);
}
