#include "ui/prompts/VaelKeyGlyph.h"
#include "engine/graphics/Texture.h"
#include "services/input/VaelInput.h"
#include "ui/key/VaelUiKey.h"

namespace {

constexpr float KeyHeight = 0.8f; // of a key's picture, as a share of the size

/// Pictures are white. Next to dark letters they are amber, next to bluish, unimportant ones they are faint.
Colour TintBeside(const Colour& text) {
    if (text.r + text.g + text.b < 1.2f) return {1, 0.72f, 0.25f, text.a};
    return Colour().WithAlpha(text.b > text.r + 0.05f ? text.a / 2 : text.a);
}

} // namespace

void VaelKeyGlyph::Add(Text& label, float size, Graphic* cap) {
    auto& glyph = label.Object().GetOrAdd<VaelKeyGlyph>();
    glyph.size = size;
    glyph.cap = cap;
    glyph.Show(); // otherwise it would only show in the next frame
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
    // Centred on the cap itself: the letters keep clear of its lower edge.
    Vec2 middle = cap->GetElement().PointTo(*place.Parent(), cap->Rect().Centre());
    place.SetPosition(middle - place.Parent()->Rect().Centre());
}
