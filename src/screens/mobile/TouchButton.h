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

/// A button on the touch screen. It acts as one of a gamepad's buttons, or runs `act` when the last finger
/// has left it. Each has a canvas of its own, so that a press only redraws that button.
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
        bool primary = false; ///< for the most important button
        float letters = 22;   ///< text size, in canvas units
    };
    static TouchButton& Make(UiParent parent, std::string_view name, Pad pad, const Looks& looks);

    Pad pad = Pad::None;
    std::function<void()> act;      ///< replaces the gamepad's button
    std::function<bool()> mayLatch; ///< if it returns true, a tap holds the button down until the next tap
    std::function<bool()> mayPress; ///< whether the button responds now; if not set, it always does

    void SetWord(std::string_view word);
    void SetIcon(Symbol icon);
    Element& Place() const { return *Object().Get<Element>(); }

    bool Held() const { return (fingers > 0 || latched) && Object().Active() && (!mayPress || mayPress()); }
    void Release() {
        fingers = 0;
        latched = false;
    }
    void Show(); ///< updates its look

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
