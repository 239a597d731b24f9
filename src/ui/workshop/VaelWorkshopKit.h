#pragma once
#include "engine/ui/ScrollBar.h"
#include "ui/kit/UiKit.h"

class VaelSmoothScroll;

/// The look of the game's tools and shops: metal plates, sunken sockets, keys that give under the finger,
/// tabs and price tags. `docs/toolkit.md` shows how to make a screen from them. Functions named `Mark…`,
/// `Set…` and `Fit…` cost nothing while nothing changes: call them every frame.
class VaelWorkshopKit : public UiKit {
public:
    static constexpr float Margin = 64, KeyHeight = 40;
    /// Colours for tags in texts, such as `<color=#F26A1B>`.
    static constexpr const char *OrangeHex = "#F26A1B", *CyanHex = "#46E0F0", *GreenHex = "#7FE0A0",
                                *RedHex = "#FF7A6B", *MutedHex = "#8F99A6";

    using Tone = std::optional<Colour>; ///< none: the usual colour, or for `SetBar` the present one

    VaelWorkshopKit();

    Face head, caps;

    // Surfaces

    using UiKit::Image;
    /// An image that shows the workshop kit's sprite named `sprite`, or a plain colour if that is empty. The
    /// caller sets its position.
    engine::Image& Image(UiParent parent, std::string_view name, std::string_view sprite,
                         const Colour& colour);
    engine::Image& Sliced(UiParent parent, std::string_view name, std::string_view sprite,
                          const Colour& colour);
    Element& Plate(UiParent parent, std::string_view name, float x, float y, float width, float height,
                   bool stripe = false, bool screws = true);
    engine::Image& Socket(UiParent parent, float x, float y, float width, float height);
    engine::Image& Board(UiParent parent, float x, float y, float width, float height = 16);
    Element& Pegboard(UiParent parent, float x, float y, float width, float height);

    /// Fits a plate's stripes to the plate's new width.
    static void FitStripe(Element& plate);

    // Controls

    /// A button. If `key` is a key's printed name, its cap appears beside the label, except in the mobile
    /// edition.
    engine::Button& Button(UiParent parent, std::string_view label, std::string_view key, float x, float y,
                           float width, float height, std::function<void()> action, bool primary = true);
    static void SetButton(engine::Button& button, std::string_view label, bool enabled);
    static void MarkButton(engine::Button& button, bool orange);
    static void SetButtonKey(engine::Button& button, std::string_view key);

    /// A key cap. It shows the key's picture for the player's device, or its name if there is no picture.
    Element& Keycap(UiParent parent, std::string_view key, float x, float y, float height = KeyHeight);
    static void SizeKeycap(Element& cap, engine::Text& label, std::string_view key);

    struct Hint {
        Hint(std::vector<std::string> keys, std::string_view label) : keys(std::move(keys)), label(label) {}
        std::vector<std::string> keys;
        std::string label;
        bool operator==(const Hint&) const = default;
    };
    using Hints = std::vector<Hint>;
    /// A row of key hints in the middle of the frame's width; `y` is the row's middle. It is updated
    /// automatically when the player's device or the result of `hints` changes.
    Element& KeyRow(UiParent frame, std::function<Hints()> hints, float y = 1036);
    /// Replaces the hints in a row, and returns the width of the new ones.
    float KeyRow(Element& row, const Hints& hints);
    /// Lights up a key in a row, to show that what it switches on is running; `glow` is 0 to 1.
    static void LightKey(const Element& row, std::string_view key, float glow);

    /// A dark plate to put behind a text, such as a row of a list.
    engine::Image& Label(UiParent parent, float x, float y, float width, float height, Tone colour = {});
    static void MarkLabel(engine::Image* plate, engine::Text* text, bool chosen, bool pointed);
    /// Enlarges an element a little while it is chosen or pointed at. Call this every frame.
    static void Lift(Element* element, bool chosen, bool pointed);
    Element& LiftRect(UiParent parent, float x, float y, float width, float height);

    // Texts

    /// A headline of one line. If it is aligned to the top, its capitals begin at y.
    engine::Text& Head(UiParent parent, std::string_view value, float x, float y, float width, float height,
                       float size, Tone colour = {}, AlignX alignX = AlignX::Left,
                       AlignY alignY = AlignY::Top);
    /// Sets a headline's text. If it is wider than its element, its letters shrink from `size` to `minimum`
    /// at most. Its capitals begin at `capTop`.
    static void FitHead(engine::Text* head, std::string_view value, float size, float minimum, float capTop);
    engine::Text& Caps(UiParent parent, std::string_view value, float x, float y, float width,
                       float size = 14, Tone colour = {}, AlignX alignX = AlignX::Left);
    static void GoldText(engine::Text& text);

    // Tabs, pictures, price tags, bars

    struct TabView {
        Ref<Element> rect;
        Ref<engine::Image> body;
        Ref<engine::Text> text;
        Ref<engine::Button> button;
        Ref<VaelWorkshopHover> hover;
        bool front = false;
    };
    Element& Tab(UiParent parent, std::string_view caption, float x, float y, float size = 13);
    TabView Tab(UiParent parent, std::string_view caption, float x, float y, std::function<void()> click,
                float size = 13);
    static void MarkTab(TabView& tab, bool front);

    engine::Image& Chip(UiParent parent, float x, float y, float width, float height, float alpha = 1);
    engine::Image& Coin(UiParent parent, float x, float y, float size = 52);
    engine::Image& Ring(UiParent parent, const Colour& colour);
    engine::Image& Picture(UiParent parent, float x, float y, float width, float height);
    /// A soft light behind a picture. It fills the parent; make it before the picture.
    engine::Image& Light(UiParent parent);

    struct TagView {
        Ref<Element> rect;
        Ref<engine::Text> label;
    };
    /// A price tag. The caller sets its anchor, `SetTag` its size.
    TagView Tag(UiParent parent);
    static void SetTag(const TagView& tag, std::string_view value);
    static void MarkTag(const TagView& tag, bool affordable);

    /// A progress bar. Returns its fill, for `SetBar`.
    engine::Image& Bar(UiParent parent, float x, float y, float width, float height, const Colour& colour);
    static void SetBar(engine::Image* fill, float share, Tone colour = {});
    Element& Pips(UiParent parent, float x, float y, int count);
    static void SetPips(Element& row, int level, int max, bool onOrange = false);

    /// A slim scroll bar, for `ScrollView::SetBar`.
    engine::ScrollBar& Thumb(UiParent parent, float x, float y, float height,
                             VaelSmoothScroll* glide = nullptr);

    // Sprites and colours

    /// A sprite by its name, such as "plate", "pill" or "tag green": the theme's, or if it has none, the
    /// kit's own. Null if neither has one of that name.
    static std::shared_ptr<const engine::Sprite> Sprite(std::string_view key);
    /// Paints all sprites now, so that the first screen opens without a delay.
    static void PaintSprites();

    static const Colour& LabelIdle();
    static const Colour& LabelHover();
    static const Colour& Deep();
    static const Colour& Cream();
    static const Colour& Soft();
    static const Colour& Muted();
    static const Colour& Orange();
    static const Colour& Cyan();
    static const Colour& Green();
    static const Colour& Red();
    static const Colour& TabBack();
    static const Colour& TabHover();
    static const Colour& PlateTop();
    static const Colour& PlateBottom();
    static const Colour& HudLine();
    static const Colour& HudDark();
};
