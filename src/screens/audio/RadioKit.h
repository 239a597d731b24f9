#pragma once
#include "ui/graphics/VaelRadioGlyph.h"
#include "ui/menukit/VaelMenuKit.h"

namespace engine {
class ScrollView;
}

/// The controls of the radio's window: slate cards, round buttons with symbols, pills, sliders and lists.
class RadioKit : public VaelMenuKit {
public:
    using Sign = VaelRadioGlyph::Shape;

    static constexpr Colour Ink{0.09f, 0.12f, 0.18f, 1};  ///< text and symbols on orange
    static constexpr Colour Idle{0.22f, 0.28f, 0.41f, 1}; ///< controls that aren't lit
    static constexpr Colour Dim{0.55f, 0.62f, 0.74f, 1};  ///< less important text
    /// The rows of a list are `RowHeight` high. Each begins `RowPitch` below the top of the one before.
    static constexpr float RowPitch = 62, RowHeight = 56;

    RadioKit();

    struct RoundButton {
        Ref<engine::Button> button;
        Ref<VaelHudPanel> face;
        Ref<VaelRadioGlyph> sign;
        void Show(Sign shape, bool lit) const; ///< sets the symbol, and an orange face if `lit`
    };
    RoundButton Round(UiParent parent, std::string_view name, float x, float y, float size, Sign sign,
                      std::function<void()> action, bool lit = false);
    engine::Button& Pill(UiParent parent, std::string_view label, float x, float y, float width, float height,
                         std::function<void()> action);
    static void Light(const engine::Button& pill, bool lit);
    /// Turns a panel into a button for pointer, keys and gamepad, with a button's sounds.
    engine::Button& Press(VaelHudPanel& panel, std::function<void()> action);

    /// A rectangle with hard edges, for a shade or a thin line.
    void Box(UiParent parent, std::string_view name, float x, float y, float width, float height,
             const Colour& colour);
    VaelScoreboardGlass& Card(UiParent parent, std::string_view name, float x, float y, float width,
                              float height);
    engine::Text& Heading(UiParent parent, std::string_view text, float x, float y, float width);
    engine::Text& Line(UiParent parent, float x, float y, float width, float size, const Colour& colour,
                       bool heavy = false, AlignX align = AlignX::Left);
    engine::Slider& Slide(UiParent parent, std::string_view name, float x, float y, float width, float knob,
                          std::function<void(float)> moved);
    /// A list that scrolls. The caller adds the rows, 10 units narrower than the list to leave room for its
    /// scroll bar, and sets the height of the content.
    engine::ScrollView& List(UiParent parent, std::string_view name, float x, float y, float width,
                             float height);
};
