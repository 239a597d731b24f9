#pragma once
#include "engine/ui/PointerEvent.h"
#include "screens/mobile/TouchButtonArt.h"
#include "services/input/VaelInput.h"
#include "ui/key/VaelUiKey.h"

class VaelHudBorder;
namespace engine {
class Image;
class Text;
} // namespace engine

/// A button under the player's fingers. It stands for one of a pad's, or does something by itself when the
/// last finger has left it. Each has a canvas of its own, so that a press draws only that button anew.
class TouchButton final : public Component {
    COMPONENT(TouchButton);

public:
    using Symbol = VaelHudGlyph::Symbol;
    using Pad = VaelInput::PadButton;

    enum class Shape : uint8_t { Tile, Disc, Row };

    struct Looks {
        Symbol icon = Symbol::Action;
        Vec2 size{96};
        Shape shape = Shape::Tile;
        bool primary = false; ///< the one that is used most
        float letters = 22;   ///< their size
    };
    static TouchButton& Make(UiParent parent, std::string_view name, Pad pad, const Looks& looks);

    Pad pad = Pad::None;
    std::function<void()> act;      ///< in place of the pad's button
    std::function<bool()> mayLatch; ///< a tap then holds it until the next one
    std::function<bool()> mayPress; ///< none: always

    void SetWord(std::string_view word);
    void SetIcon(Symbol icon);
    Element& Place() const { return *Object().Get<Element>(); }

    bool Held() const { return (fingers > 0 || latched) && Object().Active() && (!mayPress || mayPress()); }
    void Release() { fingers = 0, latched = false; }
    void Show(); ///< as it is now

private:
    void Press(PointerEvent&);
    void Lift(PointerEvent&);

    Ref<Image> face;
    Ref<VaelHudBorder> rim;
    Ref<VaelHudGlyph> sign;
    Ref<Text> word;
    TouchButtonArt art;
    Vec2 signPlace{0};
    bool primary = false, latched = false;
    int fingers = 0;
};
