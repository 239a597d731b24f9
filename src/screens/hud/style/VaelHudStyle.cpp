#include "screens/hud/style/VaelHudStyle.h"
#include "engine/core/Application.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Image.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/theme/VaelUiTheme.h"

const Colour& VaelHudStyle::Navy() { return VaelUiTheme::Current().hudPanel; }
const Colour& VaelHudStyle::Cyan() { return VaelUiTheme::Current().hudAccent; }
const Colour& VaelHudStyle::Amber() { return VaelUiTheme::Current().hudHighlight; }

std::shared_ptr<const Sprite> VaelHudStyle::Tile() {
    auto cut = VaelUiTheme::Current().hudCutTile;
    return cut ? cut : Resources::Load<Sprite>("VaelMobileRounded");
}

VaelHudBorder& VaelHudStyle::Border(UiParent parent, const Colour& tint, float thickness, float radius) {
    auto& border = VaelUiKey::Child<VaelHudBorder>(parent, "Cyan frame");
    border.GetElement().Stretch();
    border.SetTakesPointer(false);
    border.radius = radius;
    border.chamfer = VaelUiTheme::Current().hudCutTile != nullptr;
    border.Tint(tint, thickness);
    return border;
}

VaelHudPanel& VaelHudStyle::Pill(UiParent parent, std::string_view name) {
    auto& pill = VaelUiKey::Child<VaelHudPanel>(parent, name);
    pill.SetColour(VaelUiTheme::Current().hudPromptPill);
    pill.SetTakesPointer(false);
    pill.radius = 8;
    return pill;
}

Image& VaelHudStyle::Panel(UiParent parent, std::string_view name, Vec2 size) {
    auto& panel = VaelUiKey::Child<Image>(parent, name);
    panel.GetElement().SetSize(size);
    panel.SetSprite(Tile());
    panel.SetMode(Image::Mode::Sliced);
    panel.SetColour(Navy());
    panel.SetTakesPointer(false);
    return panel;
}

void VaelHudStyle::MobileCard(UiParent parent, std::string_view name, Vec2 size, const Colour& rim) {
    if (!Application::Mobile()) return;
    Image& plate = Panel(parent, name, size);
    const VaelUiTheme& theme = VaelUiTheme::Current();
    if (theme.hudMockupLayout) plate.SetColour(theme.hudStatusCard);
    Border(plate, rim, 1.4f, 16);
}

VaelHudGlyph& VaelHudStyle::Glyph(UiParent parent, VaelHudGlyph::Symbol symbol, Vec2 anchor, Vec2 size,
                                  const Colour& tint) {
    auto& glyph = VaelUiKey::Child<VaelHudGlyph>(parent, "Icon");
    glyph.GetElement().SetAnchor(anchor);
    glyph.GetElement().SetSize(size);
    glyph.SetIcon(symbol);
    glyph.SetColour(tint);
    glyph.SetTakesPointer(false);
    return glyph;
}
