#include "screens/hud/notice/VaelHudNotice.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Canvas.h"
#include "play/player/walker/VaelWalker.h"
#include "screens/hud/style/HudTag.h"
#include "services/input/VaelInput.h"
#include "ui/workshop/VaelWorkshopKit.h"

namespace {

constexpr float Foot = 196, Height = 52; // units from the display's lower edge to the notice, and its height
constexpr float Pad = 22, WidestText = 1200, TagHeight = 26;
constexpr float AfterTag = 12, AfterText = 24, AfterKey = 8, AfterKeyLabel = 12;
constexpr float Rise = 10;
constexpr float FadeIn = 0.15f, FadeOut = 0.35f, RiseTime = 0.195f; // seconds
constexpr float PulseRate = 1.4f;                                   // pulses of a warning, per second

} // namespace

VaelHudNotice* VaelHudNotice::For(const Component& player) {
    return player.Object().InChildren<VaelHudNotice>();
}

VaelHudNotice& VaelHudNotice::Create(UiParent hud) {
    auto& notice = VaelUiKey::Child<VaelHudNotice>(hud, "Notice");
    notice.Build();
    return notice;
}

void VaelHudNotice::Build() {
    walker = Object().InParents<VaelWalker>();
    auto& element = Object().GetOrAdd<Element>();
    element.SetPlace({.lowAnchor = {0.5f, 0},
                      .highAnchor = {0.5f, 0},
                      .pivot = {0.5f, 0},
                      .position = {0, Foot},
                      .size = {200, Height}});
    Object().GetOrAdd<Canvas>(); // a canvas of its own, because it moves while everything else is still
    fade = Object().GetOrAdd<Group>();
    fade->SetAlpha(0);
    fade->SetTakesPointer(false);

    VaelWorkshopKit kit;
    kit.Sliced(element, "Backing", "hud container", {0, 0, 0, 0.55f}).GetElement().Stretch();
    box = kit.Sliced(element, "Line", "hud container", Colour());
    box->GetElement().Stretch();
    row = VaelUiKey::Child<Element>(element, "Row");
    row->SetSize({10, Height});
}

// Showing a line

bool VaelHudNotice::Showing() const { return Time::Unscaled() < until; }

void VaelHudNotice::Show(const Line& next, float seconds) {
    if (next.text.empty() && next.label.empty()) return;
    double now = Time::Unscaled();
    bool same = Showing() && next == line;
    until = same ? std::max(until, now + seconds) : now + seconds;
    if (same && shownDevice == VaelInput::DeviceVersion()) return;
    // A line fades in, unless it replaces one that is fading in or is still more than half visible.
    if (now - shownAt >= FadeIn && fade->Alpha() <= 0.5f) shownAt = now;
    line = next;
    Layout();
}

void VaelHudNotice::Hide() { until = std::min(until, Time::Unscaled() + FadeOut); }

void VaelHudNotice::Layout() {
    shownDevice = VaelInput::DeviceVersion();
    for (SceneObject* child : row->Object().Children()) child->Destroy();

    VaelWorkshopKit kit;
    struct Item {
        Element& element;
        float gap; // after the item
    };
    std::vector<Item> items;
    auto addText = [&](const std::string& value, float size, float gap) {
        Text& text =
            kit.Text(row, value, 0, 0, 10, Height, size, Colour(), nullptr, AlignX::Left, AlignY::Midline);
        text.SetWrap(false);
        text.SetOverflow(Overflow::Show);
        text.SetAutoSize(0, 0);
        text.GetElement().SetWidth(std::min(std::ceil(text.PreferredWidth()) + 2, WidestText));
        items.push_back({text.GetElement(), gap});
    };
    if (!line.label.empty()) {
        HudTag tag = HudTag::Add(row, "Label", TagHeight, VaelWorkshopKit::Red());
        tag.Set(line.label);
        items.push_back({tag.GetElement(), AfterTag});
    }
    if (!line.text.empty()) addText(line.text, 22, AfterText);
    if (!line.key.empty()) {
        items.push_back({kit.Keycap(row, line.key, 0, 0, 30), AfterKey});
        if (!line.keyLabel.empty()) addText(line.keyLabel, 20, AfterKeyLabel);
    }

    float width = -items.back().gap;
    for (auto& [element, gap] : items) width += element.Place().size.x + gap;
    float x = -width / 2;
    for (auto& [element, gap] : items) {
        Vec2 size = element.Place().size;
        element.SetPlace({.position = {x + size.x / 2, 0}, .size = size});
        x += size.x + gap;
    }
    Object().Get<Element>()->SetSize({width + 2 * Pad, Height});
    box->SetSprite(VaelWorkshopKit::Sprite(line.isWarning ? "hud container full" : "hud container"));
}

// Fading in and out

void VaelHudNotice::LateUpdate() {
    double now = Time::Unscaled();
    bool visible = Showing() && !(walker && walker->UIBlocked());
    auto age = float(now - shownAt), left = float(until - now);
    fade->SetAlpha(visible ? Clamp01(age / FadeIn) * Clamp01(left / FadeOut) : 0);
    if (fade->Alpha() <= 0) return;

    Object().Get<Element>()->SetPosition({0, Foot - Rise * (1 - Smoothstep(age / RiseTime))});
    float pulse = 0.5f + 0.5f * float(std::cos(2 * Pi * PulseRate * now));
    box->SetAlpha(line.isWarning ? 0.6f + 0.4f * pulse : 1);
    if (!line.key.empty() && VaelInput::DeviceVersion() != shownDevice) Layout();
}
