#include "ui/menukit/VaelMenuKit.h"
#include "services/text/VaelFonts.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/theme/VaelUiTheme.h"

namespace {
constexpr TextShadow SlateShadow{{0.025f, 0.045f, 0.075f, 0.78f}, {0, -0.25f}, 0.1f, 0.2f};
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

const Colour& VaelMenuKit::White() { return VaelUiTheme::Current().menuWhite; }
const Colour& VaelMenuKit::Muted() { return VaelUiTheme::Current().menuMuted; }
const Colour& VaelMenuKit::Orange() { return VaelUiTheme::Current().menuOrange; }
const Colour& VaelMenuKit::Rule() { return VaelUiTheme::Current().menuRule; }
const Colour& VaelMenuKit::SolidTop() { return VaelUiTheme::Current().menuSolidTop; }
const Colour& VaelMenuKit::SolidBottom() { return VaelUiTheme::Current().menuSolidBottom; }
const Colour& VaelMenuKit::SolidRim() { return VaelUiTheme::Current().menuSolidRim; }
const Colour& VaelMenuKit::TextIdle() { return VaelUiTheme::Current().menuTextIdle; }
