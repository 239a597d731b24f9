#include "ui/frontend/FrontScreen.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/EventSystem.h"
#include "services/session/VaelCommunityLinks.h"
#include "services/text/VaelLoc.h"
#include "ui/mobile/VaelBannerSpace.h"

namespace {
// `Frame` is never scaled below or above these. With less than `SmallestScale`, texts couldn't be read.
constexpr float SmallestScale = 0.45f, LargestScale = 1.2f;
constexpr float Beside = 300; // units to keep free next to the band in narrow windows
constexpr float FootY = 990, KeysY = 1013;
constexpr float SlideSeconds = 0.3f;
constexpr double TooSoon = 0.5; // seconds in which the second half of a double click may still follow

Ref<FrontScreen>& Shown() {
    static Ref<FrontScreen> screen;
    return screen;
}
} // namespace

FrontScreen::FrontScreen() {
    closedBy = nullptr;
    shade = 0;
}

Element& FrontScreen::Hung(std::string_view name, float side) {
    Element& element = VaelUiKey::Child<Element>(Root(), name);
    element.SetPlace({.lowAnchor = {side, 0.5f},
                      .highAnchor = {side, 0.5f},
                      .pivot = {side, 0.5f},
                      .size = {UiKit::FrameW, UiKit::FrameH}});
    return element;
}

Element& FrontScreen::Frame() {
    if (!frame) {
        if (closesBeside) {
            UiKit kit;
            kit.navigation = Navigation::None;
            Element& beside = VaelUiKey::Child<Element>(Root(), "Beside");
            beside.Stretch();
            kit.Clickable(beside, [this] {
                if (!JustOpened()) GoBack();
            });
        }
        frame = Hung("Frame", 0);
    }
    Fit(); // sets the scale at which the caller's texts are measured
    return *frame;
}

Element& FrontScreen::Corner() {
    if (!corner) {
        corner = Hung("Corner", 1);
        Fit();
    }
    return *corner;
}

void FrontScreen::Fit() {
    Vec2 size = Root().Size();
    strip = hidesBanner ? 0 : VaelBannerSpace::Units(Root());
    size.y -= strip;
    if (size.x <= 1 || size.y <= 1) return;
    scale = Clamp(std::min(size.x / std::max(edge + Beside, reach), size.y / UiKit::FrameH), SmallestScale,
                  LargestScale);
    if (frame) frame->SetScale(scale);
    if (corner) {
        corner->SetScale(scale);
        corner->SetPosition({0, -strip / 2});
    }
}

float FrontScreen::WindowWidth() const { return const_cast<FrontScreen*>(this)->Root().Size().x / scale; }

FrontScreen* FrontScreen::Below() const {
    FrontScreen* other = Shown();
    return other && other != this && other->IsOpen() ? other : nullptr;
}

void FrontScreen::AddBand(VaelSimpleKit& kit, std::string_view title) {
    band = kit.Sidebar(Frame(), Below() ? Below()->band->Edge() : edge);
    if (!title.empty()) kit.Title(Frame(), title);
}

std::vector<VaelSimpleKit::Hint> FrontScreen::UsualHints() {
    using P = VaelInput::PadButton;
    if (VaelInput::UsingGamepad())
        return {{{VaelInput::P(P::Up), VaelInput::P(P::Down)}, VaelLoc::T("Choose")},
                {{VaelInput::P(P::A)}, VaelLoc::T("Select")}};
    return {{{"UP", "DOWN"}, VaelLoc::T("Choose")},
            {{std::string(VaelLoc::T("ENTER"))}, VaelLoc::T("Select")}};
}

Element* FrontScreen::AddFoot(VaelSimpleKit& kit, std::vector<VaelSimpleKit::Hint> hints) {
    float height = Application::Mobile() ? 76 : 46;
    SimpleChip& back = kit.Chip(
        Frame(), VaelLoc::T("BACK"), VaelSimpleKit::Inset, KeysY - height / 2, height, 18,
        [this] { GoBack(); }, VaelInput::Back.Label());
    return kit.KeyRow(Frame(), VaelSimpleKit::Inset + back.Width() + 28, KeysY, hints);
}

float FrontScreen::Covers() const {
    return band ? VaelSimpleKit::EdgeAt(edge, UiKit::FrameH / 2) / WindowWidth() : 0;
}

void FrontScreen::AddLinks(VaelSimpleKit& kit) {
    constexpr float End = 1872, Gap = 12;
    float right = End;
    auto add = [&](std::string_view label, void (*open)()) {
        SimpleChip& chip = kit.Chip(Corner(), label, 0, FootY + 4, 46, 17, open);
        right -= chip.Width();
        VaelSimpleKit::Line({&chip}, right);
        right -= Gap;
    };
    if (VaelCommunityLinks::HasReviewPage()) add(VaelLoc::T("Rate the game"), VaelCommunityLinks::OpenReview);
    if (VaelCommunityLinks::HasInvitation()) add("Discord", VaelCommunityLinks::OpenDiscord);
}

void FrontScreen::BeginAt(engine::Button& button) {
    SceneObject* selected = EventSystem::Selected();
    bool here = selected && selected->IsUnder(Root().Object());
    if (Topmost() == this && !here) button.Select();
}

void FrontScreen::OnOpened() {
    openedAt = Time::Unscaled();
    Rebuild();
}

bool FrontScreen::JustOpened() const { return Time::Unscaled() < openedAt + TooSoon; }

void FrontScreen::GoBack() {
    if (Topmost() == this && !Back()) Close();
}

// The first screen's band slides in from the left. A screen opened from it only changes the band's width.
void FrontScreen::Animate() {
    Fit();
    if (!band) return;
    if (IsOpen() && !std::exchange(wasOpen, IsOpen())) {
        slide = Below() ? 1 : 0;
        band->Place(Below() ? Below()->band->Edge() : edge);
    }
    wasOpen = IsOpen();
    if (Topmost() == this) Shown() = this;
    FrontScreen* other = IsOpen() ? this : dynamic_cast<FrontScreen*>(Topmost());
    band->SlideTo(other && other->band ? other->edge : edge);
    slide = MoveTowards(slide, IsOpen() || other, Time::UnscaledDelta() / SlideSeconds);
    float left = 1 - slide;
    frame->SetPosition({-left * left * left * (edge + VaelSimpleKit::Slant) * scale, -strip / 2});
}
