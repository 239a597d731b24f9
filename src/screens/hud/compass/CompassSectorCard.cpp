#include "screens/hud/compass/CompassSectorCard.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "screens/hud/belt/VaelMobileHudLayout.h"
#include "screens/hud/compass/VaelCompassSectionIcon.h"
#include "screens/hud/compass/VaelServiceCompass.h"
#include "screens/hud/graphics/VaelHudProgressRing.h"
#include "screens/hud/scanner/VaelRegionScanner.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "services/text/VaelLoc.h"
#include "ui/theme/VaelUiTheme.h"

namespace {

constexpr Vec2 Size{244, 68};
constexpr float Scale = 1.1f, Opacity = 0.92f;
constexpr float RingX = -81, RingSize = 58, HexagonSize = 23;
constexpr float WordsX = 41, WordsWidth = 164;

constexpr float FollowSeconds = 0.22f, LeastChange = 1e-4f, Swelling = 0.09f;
constexpr double WordsSeconds = 0.1;
constexpr Colour Mint{0.46f, 1, 0.78f, 1}, White{0.94f, 0.96f, 1, 1};

Text& AddLine(UiParent card, float y, float height, float size) {
    Text& line = VaelServiceCompass::AddReadout(card, {WordsX, y}, {WordsWidth, height}, size);
    line.SetAlignment(AlignX::Left, AlignY::Midline);
    return line;
}

} // namespace

void CompassSectorCard::Build(UiParent parent) {
    canvas = VaelUiKey::Child<Canvas>(parent, "Section information");
    canvas->Object().Get<Element>()->SetPlace({.lowAnchor = Vec2(1),
                                               .highAnchor = Vec2(1),
                                               .pivot = Vec2(1),
                                               .position = VaelMobileHudLayout::Current().sector,
                                               .size = Size,
                                               .scale = Vec2(Scale)});
    canvas->Object().GetOrAdd<Group>().SetAlpha(VaelUiTheme::Current().hudOpaqueStatus ? 1 : Opacity);
    VaelHudStyle::MobileCard(canvas, "Sector status card", Size + 24.0f, VaelHudStyle::Cyan());
    // Keeps the pale letters readable on white walls. On phones, the plate that `MobileCard` adds does this.
    if (!Application::Mobile()) {
        Image& shade = VaelHudStyle::Panel(canvas, "Shade", Size + Vec2(24, 12));
        shade.SetColour(VaelHudStyle::Shade);
        shade.GetElement().SetPosition({8, 0});
    }
    ring = VaelUiKey::Child<VaelHudProgressRing>(canvas, "Section progress ring");
    ring->GetElement().SetPlace({.position = {RingX, 0}, .size = Vec2(RingSize)});
    hexagon = VaelUiKey::Child<VaelCompassSectionIcon>(ring, "Section hexagon");
    hexagon->GetElement().SetSize(Vec2(HexagonSize));
    sector = AddLine(canvas, 23, 18, 13);
    sector->SetCharacterSpacing(1.6f);
    percentage = AddLine(canvas, 0, 40, 30);
    status = AddLine(canvas, -27, 16, 12);
    status->SetCharacterSpacing(1.8f);
}

void CompassSectorCard::Show(const VaelRegionScanner& scanner) {
    bool complete = scanner.FocusedComplete(), isOther = scanner.FocusedRegion() != region;
    canvas->Object().SetActive(scanner.FocusedRegion() >= 0);
    float target = scanner.FocusedProgress();
    if (isOther) {
        region = scanner.FocusedRegion();
        progress = target;
        speed = 0;
        nextWords = 0;
    }
    progress = SmoothDamp(progress, target, speed, FollowSeconds, Time::UnscaledDelta());
    if (std::abs(progress - target) < LeastChange) progress = target;

    ring->SetProgress(progress, complete ? Mint : VaelServiceCompass::Amber);
    hexagon->SetComplete(complete);
    hexagon->SetColour(complete ? Mint : VaelServiceCompass::Silver);
    hexagon->GetElement().SetScale(1 + Swelling * scanner.CompletionPulse());
    if (Time::Unscaled() >= nextWords) Write(complete);
}

void CompassSectorCard::Write(bool complete) {
    nextWords = Time::Unscaled() + WordsSeconds;
    sector->SetText(VaelLoc::F("SECTOR {0:D5}", region));
    if (complete)
        percentage->SetText("100<size=55%>%</size>");
    else
        percentage->SetText(VaelLoc::Number(100 * double(progress), "0.0") + "<size=55%>%</size>");
    percentage->SetColour(complete ? Mint : White);
    status->SetText(complete ? VaelLoc::T("SECTION COMPLETE") : VaelLoc::T("CLEANED"));
    status->SetColour(complete ? Mint : VaelServiceCompass::Silver);
}
