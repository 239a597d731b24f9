#include "ui/menukit/VaelMenuKit.h"
#include "services/text/VaelFonts.h"
#include "ui/audio/VaelButtonAudio.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/prompts/VaelKeyGlyph.h"
#include "ui/theme/VaelUiTheme.h"

namespace {

constexpr TextShadow SlateShadow{{0.025f, 0.045f, 0.075f, 0.78f}, {0, -0.25f}, 0.1f, 0.2f};

using PaneTint = VaelScoreboardGlass::Tint;
constexpr PaneTint PlainGlass{
    {0.13f, 0.17f, 0.25f, 0.35f}, {0.1f, 0.14f, 0.21f, 0.23f}, {0.78f, 0.85f, 0.94f, 0.25f}},
    IdleGlass{{0.5f, 0.65f, 0.8f, 0.055f}, {0.5f, 0.65f, 0.8f, 0.025f}, {0.78f, 0.85f, 0.94f, 0.2f}},
    ActiveGlass{{0.48f, 0.35f, 0.18f, 0.24f},
                {0.36f, 0.26f, 0.13f, 0.18f},
                {251 / 255.0f, 177 / 255.0f, 57 / 255.0f, 0.7f}};

PaneTint IdleSlate() {
    return {VaelMenuKit::SolidTop(), VaelMenuKit::SolidBottom(), VaelMenuKit::SolidRim()};
}
PaneTint ActiveSlate() {
    return {{0.4f, 0.28f, 0.11f, 0.95f}, {0.33f, 0.23f, 0.09f, 0.95f}, VaelMenuKit::Orange().WithAlpha(0.9f)};
}

constexpr float StateFade = 0.08f; // seconds in which a button takes on the colours of a new state
/// Factors for the colours of a glass button in each state.
const StateColours PillStates{.highlighted = {1.55f, 1.55f, 1.55f, 1},
                              .pressed = {0.75f, 0.8f, 0.9f, 1},
                              .selected = {1.55f, 1.55f, 1.55f, 1},
                              .disabled = {0.45f, 0.45f, 0.45f, 1},
                              .fadeSeconds = StateFade};
StateColours LetterStates(bool active) {
    return {.normal = active ? VaelMenuKit::Orange() : VaelMenuKit::TextIdle(),
            .highlighted = VaelMenuKit::Orange(),
            .pressed = {0.78f, 0.52f, 0.18f, 1},
            .selected = VaelMenuKit::Orange(),
            .disabled = {0.62f, 0.66f, 0.73f, 0.6f},
            .fadeSeconds = StateFade};
}

VaelScoreboardGlass* PaneOf(const Button& button) { return button.Object().Get<VaelScoreboardGlass>(); }
void PaintLabel(const Button& button, bool active, const Colour& idle) {
    if (Text* label = button.Object().InChildren<Text>())
        label->SetColour(active ? VaelMenuKit::Orange() : idle);
}

} // namespace

VaelMenuKit::VaelMenuKit() : bold(VaelFonts::Bold()) {}

VaelHudPanel& VaelMenuKit::Panel(UiParent parent, std::string_view name, float x, float y, float width,
                                 float height, const Colour& colour, float radius) {
    auto& panel = Rect(parent, name, x, y, width, height).Object().GetOrAdd<VaelHudPanel>();
    panel.SetColour(colour);
    panel.radius = std::min(radius, maxRadius);
    panel.SetTakesPointer(false);
    return panel;
}

engine::Text& VaelMenuKit::Label(UiParent parent, std::string_view value, float x, float y, float width,
                                 float height, float size, const Colour& colour, bool heavy) {
    engine::Text& label =
        Text(parent, value, x, y, width, height, size * textScale, colour, heavy && bold ? bold : text);
    label.SetBold(heavy && !bold);
    label.SetShadow(SlateShadow);
    return label;
}

// Glass

VaelScoreboardGlass& VaelMenuKit::Glass(UiParent parent, std::string_view name, float x, float y, float width,
                                        float height, float radius, bool frosted) {
    auto& glass = Rect(parent, name, x, y, width, height).Object().GetOrAdd<VaelScoreboardGlass>();
    glass.SetRadius(std::min(radius, maxRadius));
    glass.SetFrosted(frosted);
    glass.SetTint(solid ? IdleSlate() : PlainGlass);
    glass.SetTakesPointer(false);
    return glass;
}

void VaelMenuKit::Tint(VaelScoreboardGlass& panel, bool active, bool slate) {
    if (slate)
        panel.SetTint(active ? ActiveSlate() : IdleSlate());
    else
        TintControl(panel, active);
}
void VaelMenuKit::TintControl(VaelScoreboardGlass& panel, bool active) {
    panel.SetTint(active ? ActiveGlass : IdleGlass);
}

// Buttons

void VaelMenuKit::Act(engine::Button& button, std::function<void()> action) {
    VaelButtonAudio::Bind(button, [play = play](VaelSound sound) {
        if (play) play(sound, 1);
    });
    button.Clicked.Add([busy = busy, action = std::move(action)] {
        if (action && !(busy && busy())) action();
    });
}

engine::Button& VaelMenuKit::Button(UiParent parent, std::string_view label, float x, float y, float width,
                                    float height, std::function<void()> action, bool primary) {
    constexpr float Margin = 20, Letters = 15;
    VaelScoreboardGlass& pill = Glass(parent, "Button", x, y, width, height, height / 2);
    Tint(pill, primary);
    engine::Button& button = Clickable(pill, nullptr).button;
    button.SetColours(PillStates);
    Act(button, std::move(action));
    engine::Text& text =
        Label(pill, label, Margin, 0, width - 2 * Margin, height, Letters, primary ? Orange() : White());
    text.SetAlignment(solid ? AlignX::Centre : AlignX::Left, AlignY::Midline);
    return button;
}

engine::Button& VaelMenuKit::TextButton(UiParent parent, std::string_view label, float x, float y,
                                        float width, float height, float size, std::function<void()> action,
                                        AlignX align) {
    Element& area = Rect(parent, "Text button", x, y, width, height);
    engine::Button& button = Clickable(area, nullptr).button;
    engine::Text& text = Label(area, label, 0, 0, width, height, size, Colour(), true);
    text.SetAlignment(align, AlignY::Midline);
    text.SetCharacterSpacing(2);
    button.SetTarget(&text);
    button.SetColours(LetterStates(false));
    Act(button, std::move(action));
    return button;
}

void VaelMenuKit::Select(engine::Button& button, bool active, const Colour& idle) const {
    if (VaelScoreboardGlass* pane = PaneOf(button)) Tint(*pane, active);
    PaintLabel(button, active, idle);
}
void VaelMenuKit::Mark(engine::Button& button, bool active, const Colour& idle) {
    if (VaelScoreboardGlass* pane = PaneOf(button)) TintControl(*pane, active);
    PaintLabel(button, active, idle);
}
void VaelMenuKit::MarkText(engine::Button& button, bool active) { button.SetColours(LetterStates(active)); }

float VaelMenuKit::KeyHint(UiParent parent, std::string_view key, float x, float y, float width,
                           std::string_view caption) {
    constexpr float Height = 28, Letters = 13, Edge = 9, Picture = 38;
    VaelScoreboardGlass& cap = Glass(parent, "Key", x, y, width, Height, 8);
    engine::Text& name = Label(cap, key, 0, 0, width, Height, Letters, Orange());
    name.SetAlignment(AlignX::Centre, AlignY::Midline);
    // In some languages the key's name is longer than the cap.
    float more = std::max(name.PreferredWidth() + 2 * Edge - width, 0.0f);
    Place(cap.GetElement(), x - more, y, width + more, Height);
    name.GetElement().SetWidth(width + more);
    VaelKeyGlyph::Add(name, Picture, &cap); // shows the key's picture instead of its name, if there is one
    Label(parent, caption, x + width + 12, y, 190, Height, Letters, Muted())
        .SetAlignment(AlignX::Left, AlignY::Midline);
    return x - more;
}

// Colours

const Colour& VaelMenuKit::White() { return VaelUiTheme::Current().menuWhite; }
const Colour& VaelMenuKit::Muted() { return VaelUiTheme::Current().menuMuted; }
const Colour& VaelMenuKit::Orange() { return VaelUiTheme::Current().menuOrange; }
const Colour& VaelMenuKit::Rule() { return VaelUiTheme::Current().menuRule; }
const Colour& VaelMenuKit::SolidTop() { return VaelUiTheme::Current().menuSolidTop; }
const Colour& VaelMenuKit::SolidBottom() { return VaelUiTheme::Current().menuSolidBottom; }
const Colour& VaelMenuKit::SolidRim() { return VaelUiTheme::Current().menuSolidRim; }
const Colour& VaelMenuKit::TextIdle() { return VaelUiTheme::Current().menuTextIdle; }
