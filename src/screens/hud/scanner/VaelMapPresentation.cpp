#include "screens/hud/scanner/VaelMapPresentation.h"
#include "engine/core/Application.h"
#include "engine/ui/Canvas.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/numbers/CanvasOrders.h"
#include "screens/hud/scanner/VaelRegionScanner.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/workshop/VaelWorkshopKit.h"

namespace {
// Canvas units. `HintFoot` is just above the tool belt.
constexpr float HintFoot = 178, HintSize = 15, HintHeight = 28, HintPad = 14;
constexpr float MapKeysFoot = 44;
} // namespace

void VaelMapPresentation::OnCreated() {
    canvas = UiKit::Canvas(Object(), "Camera hint", canvasOrder::EquipmentHud);
    canvas->SetTakesPointer(false);
    if (auto* stats = Object().Get<VaelPlayerStats>()) stats->FadeWithHud(*canvas);
    auto& plate = VaelUiKey::Child<VaelHudPanel>(canvas, "Plate");
    plate.SetColour({0, 0, 0, 0.55f});
    plate.radius = HintHeight / 2;
    hint = VaelUiKey::Child<Text>(plate, "Views");
    hint->SetStyle({.font = VaelFonts::Text(),
                    .size = HintSize,
                    .alignX = AlignX::Centre,
                    .alignY = AlignY::Midline,
                    .wrap = false});
    hint->GetElement().Stretch();
    BuildMapKeys();
    VaelLoc::Changed().Add(this, &VaelMapPresentation::BuildMapKeys);
}

/// The display is hidden in the views from above, so these keys are shown separately.
void VaelMapPresentation::BuildMapKeys() {
    mapCanvas = UiKit::Canvas(Object(), "Map keys", canvasOrder::EquipmentHud);
    mapCanvas->SetTakesPointer(false);
    VaelWorkshopKit kit;
    Element& row = kit.KeyRow(mapCanvas, []() -> VaelWorkshopKit::Hints {
        return {{{VaelInput::Map.Label()}, VaelLoc::T("Map views")},
                {{VaelInput::Back.Label()}, VaelLoc::T("Back")}};
    });
    row.SetPlace({.lowAnchor = {0.5f, 0},
                  .highAnchor = {0.5f, 0},
                  .position = {0, MapKeysFoot},
                  .size = {0, VaelWorkshopKit::KeyHeight}});
}

void VaelMapPresentation::Relabel() {
    shownDevice = VaelInput::DeviceVersion();
    std::string words(VaelLoc::T("C  First person / Rear / Front  |  Brush in first person"));
    if (VaelInput::UsingGamepad())
        words.replace(0, 1, VaelInput::CycleView.Label()); // in all languages the text begins with the key
    hint->SetText(words);
    hint->GetElement().Parent()->SetPlace({.lowAnchor = {0.5f, 0},
                                           .highAnchor = {0.5f, 0},
                                           .position = {0, HintFoot},
                                           .size = {0, HintHeight}});
}

void VaelMapPresentation::Update() {
    ShowHint();
    if (!ScanPressed()) return;
    bool& scanning = Object().Get<VaelRegionScanner>()->Scanning;
    scanning = !scanning;
}

/// While the player builds or drives, the pad's button does other things, and only the key scans.
bool VaelMapPresentation::ScanPressed() const {
    const VaelWalker& walker = *Object().Get<VaelWalker>();
    // `ScanPadTap` must be called every frame, or it misses presses.
    bool pad = walker.OwnsGravityBoots() ? VaelInput::ScanPadTap() : VaelInput::Scan.PadPressed();
    if (walker.UIBlocked()) return false;
    return VaelInput::Scan.KeyPressed() || (pad && !walker.Building() && !walker.Mounted());
}

void VaelMapPresentation::ShowHint() {
    const VaelWalker& walker = *Object().Get<VaelWalker>();
    const auto* stats = Object().Get<VaelPlayerStats>();
    bool fromAbove = walker.Survey() || walker.Overview();
    mapCanvas->SetShown(!Application::Mobile() && fromAbove && !walker.UIBlocked() && stats &&
                        stats->HudOpacity() > 0);
    bool fromOutside = !walker.IsFirstPerson() && !walker.Resting() && !walker.Climbing() && !fromAbove;
    canvas->SetShown(!Application::Mobile() && fromOutside && walker.MayAct());
    if (!canvas->Shown()) return;
    if (shownDevice != VaelInput::DeviceVersion()) Relabel();
    // The plate follows the text, whose letters are larger in small windows.
    hint->GetElement().Parent()->SetWidth(hint->PreferredWidth() + 2 * HintPad);
}
