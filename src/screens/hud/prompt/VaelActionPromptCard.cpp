#include "screens/hud/prompt/VaelActionPromptCard.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/ElementClip.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelFonts.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/prompts/VaelKeyGlyph.h"
#include "ui/theme/VaelUiTheme.h"

namespace {

constexpr float Radius = 7, CapRadius = 6;
constexpr float CapSize = 33, CapMiddle = 27.5f, GlyphSize = 43.4f;
constexpr float TitleBesideKey = 55, TitleAlone = 17, EndPad = 17;
constexpr float TitleSize = 20, SmallestTitle = 14, KeySize = 17, SmallestKey = 10, WidestTitle = 520;
constexpr Colour CapFace = Colour::Bytes(23, 14, 15), CapLip = Colour::Bytes(43, 27, 28);
constexpr Colour KeyIdle{0.7f, 0.75f, 0.82f, 1};

VaelHudPanel& Panel(UiParent parent, std::string_view name, Vec2 position, Vec2 size, const Colour& colour,
                    float radius) {
    auto& panel = VaelUiKey::Child<VaelHudPanel>(parent, name);
    panel.GetElement().SetPlace({.position = position, .size = size});
    panel.SetColour(colour);
    panel.SetTakesPointer(false);
    panel.radius = radius;
    return panel;
}

/// A position at half the card's height. `x` is the distance from the card's left edge to the element's left
/// end (`pivot` 0) or to its middle (`pivot` 0.5).
Element::Placement FromLeft(float x, float pivot, Vec2 size) {
    return {.lowAnchor = {0, 0.5f},
            .highAnchor = {0, 0.5f},
            .pivot = {pivot, 0.5f},
            .position = {x, 0},
            .size = size};
}

Text& Label(UiParent parent, std::string_view name, float size, float smallest, bool bold, AlignX align) {
    auto& label = VaelUiKey::Child<Text>(parent, name);
    label.SetStyle({.font = VaelFonts::Text(),
                    .size = size,
                    .bold = bold,
                    .alignX = align,
                    .alignY = AlignY::Midline,
                    .wrap = false,
                    .smallest = smallest,
                    .largest = size});
    label.SetTakesPointer(false);
    return label;
}

} // namespace

VaelActionPromptCard::VaelActionPromptCard(UiParent parent, std::string_view name, Vec2 position)
    : pillColour(VaelUiTheme::Current().hudPromptPill) {
    root = VaelUiKey::Child<Element>(parent, name);
    root->SetPlace({.position = position, .size = {300, Height}});
    pill = Panel(root, "Pill", {}, {}, pillColour, Radius);
    pill->GetElement().Stretch();
    if (VaelUiTheme::Current().hudPromptRim) VaelHudStyle::Border(pill, VaelHudStyle::Cyan(), 1.4f, Radius);

    clip = VaelUiKey::Child<Element>(root, "Progress");
    clip->SetPlace({.lowAnchor = {0, 0}, .highAnchor = {0, 1}, .pivot = {0, 0.5f}, .size = {0, 0}});
    clip->Object().GetOrAdd<ElementClip>();
    fill = Panel(clip, "Fill", {}, {}, Amber, Radius);
    fill->GetElement().SetPlace(FromLeft(0, 0, {300, Height}));

    auto& capPlace = VaelUiKey::Child<Element>(root, "Key cap");
    capPlace.SetPlace(FromLeft(CapMiddle, 0.5f, Vec2(CapSize)));
    cap = capPlace.Object();
    Panel(cap, "Lip", {}, Vec2(CapSize), CapLip, CapRadius);
    Panel(cap, "Top", {0, 1.5f}, {CapSize, CapSize - 3}, CapFace, CapRadius);
    key = Label(root, "Key", KeySize, SmallestKey, true, AlignX::Centre);
    key->GetElement().SetPlace(FromLeft(CapMiddle, 0.5f, Vec2(CapSize)));
    VaelKeyGlyph::Add(*key, GlyphSize);
    title = Label(root, "Action", TitleSize, SmallestTitle, false, AlignX::Left);
    // The shadow keeps the title readable on white walls and on the amber progress bar.
    title->SetShadow(TextShadow{{0.05f, 0.03f, 0, 0.9f}, {0, -0.2f}, 0.5f, 0.6f});
    Hide();
}

void VaelActionPromptCard::Hide() {
    if (root) root->Object().SetActive(false);
}
bool VaelActionPromptCard::Shown() const { return root && root->Object().ActiveSelf(); }

void VaelActionPromptCard::Show(const Content& content) {
    if (!root) return;
    if (Shown() && content == shown && shownDevice == VaelInput::DeviceVersion()) {
        // The title grows when the window or the column of cards shrinks, because small letters are enlarged.
        if (std::min(title->PreferredWidth(), WidestTitle) != titleWidth) Layout();
        return;
    }
    root->Object().SetActive(true);
    shownDevice = VaelInput::DeviceVersion();
    shown = content;
    shown.progress = content.done ? 0 : Clamp01(content.progress);

    key->Object().SetActive(shown.key.has_value());
    cap->SetActive(shown.key && !VaelInput::GlyphForLabel(*shown.key));
    if (shown.key) key->SetText(*shown.key);
    key->SetColour(shown.ready ? Colour() : KeyIdle);
    title->SetText(shown.title);
    pill->SetColour(shown.done ? Finished : pillColour);
    Layout();
}

void VaelActionPromptCard::SetPillColour(const Colour& colour) {
    pillColour = colour;
    if (!shown.done) pill->SetColour(colour);
}

float VaelActionPromptCard::NaturalWidth() const {
    return std::ceil((shown.key ? TitleBesideKey : TitleAlone) + titleWidth + EndPad);
}

void VaelActionPromptCard::SetMinWidth(float width) {
    if (minWidth == width) return;
    minWidth = width;
    if (root) Layout();
}

void VaelActionPromptCard::Layout() {
    titleWidth = std::min(title->PreferredWidth(), WidestTitle);
    float width = std::max(minWidth, NaturalWidth());
    root->SetSize({width, Height});
    title->GetElement().SetPlace(
        FromLeft(shown.key ? TitleBesideKey : TitleAlone, 0, {titleWidth + 2, Height}));
    fill->GetElement().SetSize({width, Height});
    clip->SetSize({width * shown.progress, 0});
    fill->SetEnabled(shown.progress > 0);
}
