#include "screens/hud/capsules/CapsuleHud.h"
#include "play/capsules/hands/VaelDustCanisterInteraction.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/tools/hand/VaelDustHand.h"
#include "screens/hud/overlay/VaelOverlayCanvas.h"

static constexpr Colour Amber{1, 0.7f, 0.3f, 1};

void CapsuleHud::OnStart() {
    VaelOverlayCanvas::AddCrosshair(*this, [this]() -> std::optional<Colour> {
        const auto* hands = Object().Get<VaelDustCanisterInteraction>();
        const auto* scoops = Object().Get<VaelDustHand>();
        bool marks = (hands && hands->HasTarget()) || (scoops && scoops->HasStationTarget());
        if (!marks) return {};
        auto* display = Object().Get<VaelPlayerStats>();
        return Amber.WithAlpha(display ? display->HudOpacity() : 1);
    });
}

void CapsuleHud::OnDestroyed() { VaelOverlayCanvas::RemoveCrosshair(*this); }
