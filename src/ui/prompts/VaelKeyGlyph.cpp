#include "ui/prompts/VaelKeyGlyph.h"
#include "engine/graphics/Texture.h"
#include "services/input/VaelInput.h"
#include "ui/key/VaelUiKey.h"

namespace {

constexpr float KeyHeight = 0.8f; // of a key's picture, as a share of the size

/// Pictures are white. On dark letters they turn amber, beside bluish, unimportant ones they are faint.
Colour TintBeside(const Colour& text) {
    if (text.r + text.g + text.b < 1.2f) return {1, 0.72f, 0.25f, text.a};
    return Colour().WithAlpha(text.b > text.r + 0.05f ? text.a / 2 : text.a);
}

} // namespace

VaelKeyGlyph& VaelKeyGlyph::Add(Text& label, float size, SceneObject* frame) {
    auto& glyph = label.Object().GetOrAdd<VaelKeyGlyph>();
    glyph.size = size;
    glyph.frame = frame;
    glyph.shownDevice = -1;
    return glyph;
}

Vec2 VaelKeyGlyph::IconSize(const Texture& picture, float size) {
    if (!VaelInput::IsKeyIcon(&picture)) return Vec2(size);
    return Vec2(float(picture.Width()) / float(picture.Height()), 1) * KeyHeight * size;
}

void VaelKeyGlyph::LateUpdate() {
    auto* label = Object().Get<Text>();
    int device = VaelInput::DeviceVersion();
    if (!label ||
        (device == shownDevice && label->GetText() == shownText && label->GetColour() == shownColour))
        return;
    shownDevice = device;
    shownText = label->GetText();
    shownColour = label->GetColour();
    Show(VaelInput::GlyphForLabel(shownText));
}

void VaelKeyGlyph::Show(const std::shared_ptr<Texture>& picture) {
    if (picture && !icon) {
        icon = VaelUiKey::Child<Image>(Object(), "Button icon");
        icon->SetTakesPointer(false);
    }
    if (icon) icon->Object().SetActive(picture != nullptr);
    if (picture) {
        icon->SetSprite(Sprite::Make(picture));
        icon->SetColour(TintBeside(shownColour));
        Element& place = icon->GetElement();
        place.SetPlace({.size = IconSize(*picture, size)});
        if (frameGraphic) { // its middle is that of the cap, whose lower edge the letters avoid
            Element& label = *place.Parent();
            Vec2 middle = frameGraphic->GetElement().PointTo(label, frameGraphic->Rect().Centre());
            place.SetPosition(middle - label.Rect().Centre());
        }
    }
    if (auto* label = Object().Get<Text>()) label->SetEnabled(!picture);
    if (frame) frame->SetActive(!picture);
    if (frameGraphic) frameGraphic->SetEnabled(!picture);
}
