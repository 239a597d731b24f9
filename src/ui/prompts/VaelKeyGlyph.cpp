#include "ui/prompts/VaelKeyGlyph.h"
#include "engine/graphics/Texture.h"
#include "services/input/VaelInput.h"
#include "ui/key/VaelUiKey.h"

namespace {

constexpr float KeyHeight = 0.8f; // height of a key's picture, as a share of `size`

/// Returns the tint of a picture, to match the label that it replaces: amber for dark letters, faint for
/// bluish ones, which belong to keys that can't be used now, otherwise white.
Colour TintBeside(const Colour& text) {
    if (text.r + text.g + text.b < 1.2f) return {1, 0.72f, 0.25f, text.a};
    return Colour().WithAlpha(text.b > text.r + 0.05f ? text.a / 2 : text.a);
}

} // namespace

void VaelKeyGlyph::Add(Text& label, float size, Graphic* cap) {
    auto& glyph = label.Object().GetOrAdd<VaelKeyGlyph>();
    glyph.size = size;
    glyph.cap = cap;
    glyph.Show(); // at once, without waiting for `LateUpdate`
}

Vec2 VaelKeyGlyph::IconSize(const Texture& picture, float size) {
    if (!VaelInput::IsKeyIcon(&picture)) return Vec2(size);
    return Vec2(float(picture.Width()) / float(picture.Height()), 1) * KeyHeight * size;
}

void VaelKeyGlyph::LateUpdate() {
    const auto* label = Object().Get<Text>();
    if (label && (VaelInput::DeviceVersion() != shownDevice || label->GetText() != shownText ||
                  label->GetColour() != shownColour))
        Show();
}

void VaelKeyGlyph::Show() {
    auto& label = *Object().Get<Text>();
    shownDevice = VaelInput::DeviceVersion();
    shownText = label.GetText();
    shownColour = label.GetColour();
    std::shared_ptr<Texture> picture = VaelInput::GlyphForLabel(shownText);
    if (picture && !icon) {
        icon = VaelUiKey::Child<Image>(Object(), "Button icon");
        icon->SetTakesPointer(false);
    }
    if (icon) icon->Object().SetActive(picture != nullptr);
    label.SetEnabled(!picture);
    if (cap) cap->SetEnabled(!picture);
    if (!picture) return;
    icon->SetSprite(Sprite::Make(picture));
    icon->SetColour(TintBeside(shownColour));
    Element& place = icon->GetElement();
    place.SetPlace({.size = IconSize(*picture, size)});
    if (!cap) return;
    // Centre the picture on the cap, not on the label: a workshop label keeps clear of its cap's lower edge.
    Vec2 middle = cap->GetElement().PointTo(*place.Parent(), cap->Rect().Centre());
    place.SetPosition(middle - place.Parent()->Rect().Centre());
}
