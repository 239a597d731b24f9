#pragma once
#include "ui/frontend/SimpleChip.h"
#include "ui/frontend/SimpleRow.h"
#include "ui/frontend/SimpleSegments.h"
#include "ui/frontend/SimpleSidebar.h"
#include "ui/frontend/SimpleWord.h"
#include "ui/kit/UiKit.h"

/// The look of the main menu, the pause menu and others: a slanted band of moon dust with hazard stripes at
/// its edge, rows that follow its slant, rounded chips, cream letters and one orange accent. The controls
/// show their state automatically. `FrontScreen` is a screen in this look.
class VaelSimpleKit : public UiKit {
public:
    // The x at which the band ends at the frame's top: in short menus, on the page where players choose their
    // astronaut's look, and on pages with lists or settings.
    static constexpr float EdgeNarrow = 560, EdgeLook = 800, EdgeWide = 1250;
    /// How far a slanted line moves to the right from the frame's top to its bottom, in units.
    static constexpr float Slant = 80;
    static constexpr float Inset = 64; ///< units between the band's sides and its content
    static float EdgeAt(float edge, float y) { return edge + y * Slant / FrameH; }

    VaelSimpleKit();

    Face bold;

    engine::Text& Title(UiParent parent, std::string_view value, float y = 64);
    engine::Text& Caption(UiParent parent, std::string_view value, float x, float y, float width);
    engine::Image& Line(UiParent parent, float x, float y, float width, float height, const Colour& colour);

    SimpleSidebar& Sidebar(UiParent frame, float edge);
    /// A band of dust across the whole window, between striped rims.
    void Band(UiParent frame, float top, float bottom);

    /// A line of a menu. With `detail`, it has a second, smaller text below its title.
    SimpleRow& Row(UiParent parent, std::string_view title, float y, float height, float edge,
                   std::function<void()> click, float size = 40, bool detail = false);
    /// A rounded button, as wide as its content needs. If `key` is a key's printed name, its cap appears
    /// beside the label, except in the mobile edition.
    SimpleChip& Chip(UiParent parent, std::string_view label, float x, float y, float height, float size,
                     std::function<void()> click, std::string_view key = {}, bool primary = false);
    /// A row of words of which one is chosen; `click` gets the index of the clicked word.
    SimpleSegments& Segments(UiParent parent, const std::vector<std::string_view>& labels, float x, float y,
                             float height, float size, std::function<void(int)> click);
    /// The name of a page, for a row of them above the page. Keys and gamepad can't select it.
    SimpleWord& Word(UiParent parent, std::string_view value, float x, float y, float size,
                     std::function<void()> click);

    /// Places chips side by side, leaving out hidden ones. Returns the x at which the next one would begin.
    static float Line(std::initializer_list<SimpleChip*> chips, float x, float gap = 14);

    Element& Keycap(UiParent parent, std::string_view key, float height = 32);
    struct Hint {
        std::vector<std::string> keys;
        std::string_view label;
    };
    /// Hints at the bottom of a screen that say which key does what; `y` is their middle. Returns the last
    /// hint, if there is any.
    Element* KeyRow(UiParent parent, float x, float y, const std::vector<Hint>& hints);

    static const Colour& Cream();
    static const Colour& Soft();
    static const Colour& Faint();
    static const Colour& Dimmed();
    static const Colour& Ink();
    static const Colour& Orange();
    static const Colour& Red();

    static std::shared_ptr<const Sprite> Rounded(bool rim);

private:
    VaelSlant& Slanted(UiParent parent, std::string_view name, const Colour& colour);
    VaelSlant& Textured(UiParent parent, std::string_view name, const Colour& colour,
                        std::shared_ptr<Texture> texture, float tile);
    engine::Image& Sliced(UiParent parent, std::string_view name, std::shared_ptr<const Sprite> sprite,
                          const Colour& colour);
    engine::Text& Letters(UiParent parent, std::string_view value, float x, float y, float width,
                          float height, float size, const Colour& colour, Face face,
                          AlignX align = AlignX::Left);
    void Sound(engine::Button& button, VaelWorkshopHover& hover);
};
