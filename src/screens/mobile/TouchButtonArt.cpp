#include "screens/mobile/TouchButtonArt.h"
#include "ui/key/VaelUiKey.h"
#include "ui/theme/VaelUiTheme.h"

namespace {

constexpr float GlowSize = 1.306f, PrimaryIcon = 0.38f, Icon = 0.34f; // sizes, as shares of the face's
constexpr Colour Resting{1, 1, 1, 0.8f}, Pressed{0.78f, 0.86f, 1, 0.92f};

std::string_view KeyOf(VaelHudGlyph::Symbol symbol) {
    switch (symbol) {
        using enum VaelHudGlyph::Symbol;
    case Hand:
        return "hand";
    case Capsule:
        return "capsule";
    case Jump:
        return "up";
    case Action:
        return "action";
    case Lock:
        return "lock";
    case Use:
        return "bolt";
    default:
        return {};
    }
}

} // namespace

void TouchButtonArt::Build(Image& plate, bool isPrimary) {
    if (!VaelUiTheme::Current().hudButtonFace) return;
    face = plate;
    primary = isPrimary;
    Vec2 size = plate.GetElement().Place().size;
    UiParent button = plate.Object().Parent();
    glow = VaelUiKey::Child<Image>(button, "Glow");
    glow->GetElement().SetSize(GlowSize * size);
    glow->Object().MoveToFront();
    icon = VaelUiKey::Child<Image>(button, "Picture");
    icon->GetElement().SetPlace({.lowAnchor = {0.5f, 0.59f},
                                 .highAnchor = {0.5f, 0.59f},
                                 .size = (primary ? PrimaryIcon : Icon) * size});
    icon->SetKeepAspect(true);
    for (Image* picture : {glow.Get(), icon.Get()}) picture->SetTakesPointer(false);
}

bool TouchButtonArt::SetIcon(VaelHudGlyph::Symbol symbol) {
    auto picture = VaelUiTheme::Current().HudIcon(KeyOf(symbol));
    icon->SetSprite(picture);
    icon->SetEnabled(picture != nullptr);
    return picture != nullptr;
}

void TouchButtonArt::Show(bool held) const {
    const VaelUiTheme& theme = VaelUiTheme::Current();
    bool uses = held && primary && theme.hudUseFace;
    face->SetSprite(uses ? theme.hudUseFace : theme.hudButtonFace);
    glow->SetSprite(uses ? theme.hudUseGlow : theme.hudButtonGlow);
    glow->SetEnabled(glow->GetSprite() != nullptr);
    face->SetColour(uses ? Colour() : held ? Pressed : Resting);
}
