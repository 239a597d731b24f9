#include "ui/menukit/VaelMenuKit.h"
#include "services/text/VaelFonts.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/theme/VaelUiTheme.h"

namespace {
constexpr Vec2 ReferenceFrame{1920, 1080};
constexpr TextShadow SlateShadow{{0.025f, 0.045f, 0.075f, 0.78f}, {0, -0.25f}, 0.1f, 0.2f};
} // namespace

VaelMenuKit::VaelMenuKit() : font(VaelFonts::Text()), bold(VaelFonts::Bold()) {}

engine::Canvas& VaelMenuKit::Canvas(UiParent parent, std::string_view name, int order) {
    SceneObject* found = parent ? parent.Get()->Find(name) : nullptr;
    if (found && !VaelUiKey::Unused(found)) return found->GetOrAdd<engine::Canvas>();
    auto& canvas = *VaelUiKey::Make<engine::Canvas>(name, parent).Get<engine::Canvas>();
    canvas.SetOrder(order);
    canvas.SetReference(ReferenceFrame);
    return canvas;
}

Element& VaelMenuKit::Rect(UiParent parent, std::string_view name, float x, float y, float width,
                           float height) {
    Element& element = *VaelUiKey::Make(name, parent).Get<Element>();
    element.SetTopLeft(x, y, width, height);
    return element;
}

VaelHudPanel& VaelMenuKit::Panel(UiParent parent, std::string_view name, float x, float y, float width,
                                 float height, const Colour& colour, float radius) {
    auto& panel = Rect(parent, name, x, y, width, height).Object().Add<VaelHudPanel>();
    panel.SetColour(colour);
    panel.radius = std::min(radius, maxRadius);
    panel.SetTakesPointer(false);
    return panel;
}

Text& VaelMenuKit::Label(UiParent parent, std::string_view text, float x, float y, float width, float height,
                         float size, const Colour& colour, bool heavy) {
    Text& label = Rect(parent, text.empty() ? "Label" : text, x, y, width, height).Object().Add<Text>();
    size *= textScale;
    TextStyle style{.font = heavy && bold ? bold : font, .size = size, .overflow = Overflow::Ellipsis};
    style.bold = heavy && !bold;
    if (!VaelLoc::IsEnglish()) style.smallest = 0.7f * size, style.largest = size;
    label.SetStyle(style);
    label.SetText(text);
    label.SetColour(colour);
    label.SetShadow(SlateShadow);
    label.SetTakesPointer(false);
    return label;
}

const Colour& VaelMenuKit::White() { return VaelUiTheme::Current().menuWhite; }
const Colour& VaelMenuKit::Muted() { return VaelUiTheme::Current().menuMuted; }
const Colour& VaelMenuKit::Orange() { return VaelUiTheme::Current().menuOrange; }
const Colour& VaelMenuKit::Rule() { return VaelUiTheme::Current().menuRule; }
const Colour& VaelMenuKit::SolidTop() { return VaelUiTheme::Current().menuSolidTop; }
const Colour& VaelMenuKit::SolidBottom() { return VaelUiTheme::Current().menuSolidBottom; }
const Colour& VaelMenuKit::SolidRim() { return VaelUiTheme::Current().menuSolidRim; }
const Colour& VaelMenuKit::TextIdle() { return VaelUiTheme::Current().menuTextIdle; }
