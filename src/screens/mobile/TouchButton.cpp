#include "screens/mobile/TouchButton.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ElementEvents.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "services/text/VaelFonts.h"
#include "ui/theme/VaelUiTheme.h"

namespace {
constexpr Colour Letters{1, 0.97f, 0.9f, 0.95f};
constexpr float Thin = 1.6f, Thick = 2.8f, Corners = 16, SmallestLetters = 11;
constexpr Colour SolidRim{1, 0.82f, 0.5f, 1};

/// Positions of a button's symbol (its middle) and word (its corners), as shares of the button. `PartsOf` has
/// them for each `Shape`, in the same order.
struct Parts {
    Vec2 sign, low, high;
};
constexpr Parts PartsOf[] = {{{0.5f, 0.62f}, {0.04f, 0.08f}, {0.96f, 0.36f}},
                             {{0.5f, 0.62f}, {0.18f, 0.08f}, {0.82f, 0.36f}},
                             {{0.14f, 0.5f}, {0.28f, 0}, {0.97f, 1}}};
} // namespace

TouchButton& TouchButton::Make(UiParent parent, std::string_view name, Pad pad, const Looks& looks) {
    auto& canvas = VaelUiKey::Child<Canvas>(parent, name);
    auto& button = canvas.Object().GetOrAdd<TouchButton>();
    button.pad = pad;
    button.primary = looks.primary;
    button.Place().SetSize(looks.size);
    bool round = looks.shape == Shape::Disc, solid = looks.primary && VaelUiTheme::Current().hudSolidUse;
    const Parts& parts = PartsOf[size_t(looks.shape)];

    Image& face = VaelHudStyle::Panel(canvas, "Face", looks.size);
    if (round) {
        face.SetSprite(Resources::Load<Sprite>("Touch disc"));
        face.SetMode(Image::Mode::Simple);
    }
    face.SetTakesPointer(true);
    button.face = face;
    button.rim = VaelHudStyle::Border(canvas, VaelHudStyle::Cyan(), Thin, round ? looks.size.x / 2 : Corners);
    if (round) button.rim->chamfer = false;
    float smaller = std::min(looks.size.x, looks.size.y);
    button.signPlace = parts.sign;
    button.sign = VaelHudStyle::Glyph(canvas, looks.icon, parts.sign, Vec2(0.4f * smaller),
                                      solid           ? Colour()
                                      : looks.primary ? VaelHudStyle::Amber()
                                                      : VaelHudStyle::Cyan());
    auto& word = VaelUiKey::Child<Text>(canvas, "Label");
    word.GetElement().SetPlace({.lowAnchor = parts.low, .highAnchor = parts.high, .size = Vec2(0)});
    word.SetFont(VaelFonts::Bold());
    word.SetColour(Letters);
    word.SetAlignment(looks.shape == Shape::Row ? AlignX::Left : AlignX::Centre, AlignY::Midline);
    word.SetWrap(false);
    word.SetAutoSize(std::min(SmallestLetters, looks.letters), looks.letters);
    word.SetTakesPointer(false);
    if (solid) word.SetShadow(VaelHudStyle::Shadow);
    button.word = word;
    if (round) button.art.Build(face, looks.primary);
    button.rim->SetEnabled(!button.art);
    button.SetIcon(looks.icon);

    auto& events = canvas.Object().GetOrAdd<ElementEvents>();
    ElementEvents::Listen(events.Pressed, &button, &TouchButton::Press);
    ElementEvents::Listen(events.Released, &button, &TouchButton::Lift);
    return button;
}

void TouchButton::SetWord(std::string_view text) {
    word->SetText(text);
    sign->GetElement().SetAnchor(text.empty() ? Vec2(0.5f) : signPlace);
}
void TouchButton::SetIcon(Symbol icon) {
    sign->SetIcon(icon);
    sign->SetEnabled(!art || !art.SetIcon(icon));
}

void TouchButton::Press(PointerEvent&) {
    if (mayPress && !mayPress()) return;
    fingers++;
    if (mayLatch) latched = !latched && mayLatch();
}

void TouchButton::Lift(PointerEvent&) {
    if (fingers == 0) return; // the press was refused, or the button was released meanwhile
    if (--fingers > 0 || !act) return;
    std::function<void()> does = act; // a copy, because the call may rebuild all controls
    does();
}

void TouchButton::Show() {
    if (latched && !mayLatch()) latched = false;
    bool held = Held(), lit = held || primary;
    if (art) return art.Show(held);
    const VaelUiTheme& theme = VaelUiTheme::Current();
    if (primary && theme.hudSolidUse) {
        face->SetColour(Lerp(VaelHudStyle::Amber(), Colour(0, 0, 0, 1), held ? 0.25f : 0));
        return rim->Tint(SolidRim, Thick);
    }
    face->SetColour(held ? theme.hudPressed : VaelHudStyle::Navy());
    rim->Tint(lit ? VaelHudStyle::Amber() : VaelHudStyle::Cyan(), lit ? Thick : Thin);
}
