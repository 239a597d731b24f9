#include "screens/hud/scanner/VaelMapPresentation.h"
#include "engine/core/Application.h"
#include "engine/ui/Canvas.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/player/walker/VaelWalker.h"
#include "screens/hud/overlay/VaelOverlayCanvas.h"
#include "screens/hud/scanner/VaelRegionScanner.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"

namespace {
constexpr float HintFoot = 178, HintSize = 15; // pixels of a screen 1080 rows high
} // namespace

void VaelMapPresentation::OnEnabled() {
    hint = VaelOverlayCanvas::Label("Camera hint", {0.5f, 0}, {0.5f, 0.5f}, {380, 30}, HintSize,
                                    {0.78f, 0.81f, 0.86f, 1});
    hint->SetFont(VaelFonts::Text());
    languageChanged = VaelLoc::Changed().Add([this] { Relabel(); });
    Relabel();
}

void VaelMapPresentation::OnDisabled() {
    VaelLoc::Changed().Remove(languageChanged);
    if (hint) hint->Object().Destroy();
}

void VaelMapPresentation::Relabel() {
    hint->SetText(VaelLoc::T("C  First person / Rear / Front  |  Brush in first person"));
}

void VaelMapPresentation::Update() {
    ShowHint();
    if (!ScanPressed()) return;
    bool& scanning = Object().Get<VaelRegionScanner>()->Scanning;
    scanning = !scanning;
}

/// The pad's button does other things while he builds or drives; the key never does.
bool VaelMapPresentation::ScanPressed() const {
    const VaelWalker& walker = *Object().Get<VaelWalker>();
    // Asked in every frame, or a press would be missed.
    bool pad = walker.OwnsGravityBoots() ? VaelInput::ScanPadTap() : VaelInput::Scan.PadPressed();
    if (walker.UIBlocked()) return false;
    return VaelInput::Scan.KeyPressed() || (pad && !walker.Building() && !walker.Mounted());
}

void VaelMapPresentation::ShowHint() {
    const VaelWalker& walker = *Object().Get<VaelWalker>();
    bool fromOutside = !walker.IsFirstPerson() && !walker.Survey() && !walker.Overview();
    hint->Object().SetActive(!Application::Mobile() && fromOutside && !walker.UIBlocked() &&
                             !walker.Mounted());
    hint->GetElement().SetPosition({0, HintFoot * std::min(Canvas::ScreenSize().y / 1080, 1.0f)});
    hint->SetAlpha(Object().Get<VaelPlayerStats>()->HudOpacity());
}
