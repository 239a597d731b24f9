#include "screens/hud/capsules/CapsuleHud.h"
#include "play/capsules/hands/VaelDustCanisterInteraction.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "screens/hud/overlay/VaelOverlayCanvas.h"

static constexpr Colour OverCapsule{1, 0.7f, 0.3f, 1};

void CapsuleHud::OnStart() {
    VaelOverlayCanvas::AddCrosshair(*this, [this]() -> std::optional<Colour> {
        auto* hands = Object().Get<VaelDustCanisterInteraction>();
        if (!hands || !hands->HasTarget()) return {};
        auto* display = Object().Get<VaelPlayerStats>();
        return OverCapsule.WithAlpha(display ? display->HudOpacity() : 1);
    });
}

void CapsuleHud::OnDestroyed() { VaelOverlayCanvas::RemoveCrosshair(*this); }
