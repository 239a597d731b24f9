#pragma once
#include "ui/kit/UiKit.h"

/// The survey look: thin letters and hairlines over the darkened game, amber for whatever is chosen.
/// `VaelUpgradeShop`, the shop of test mode, uses it; `Gallery/Survey` shows its controls. Functions named
/// `Mark…` and `Set…` cost nothing while nothing changes: call them every frame.
class VaelSurveyKit : public UiKit {
public:
    static constexpr float Margin = 64;
    static constexpr Colour White{0.96f, 0.97f, 0.99f, 1}, Soft{0.74f, 0.78f, 0.85f, 1},
        Faint{0.53f, 0.58f, 0.66f, 1}, Line{1, 1, 1, 0.16f}, Amber{1, 0.72f, 0.3f, 1}, Red{1, 0.5f, 0.46f, 1},
        Green{0.56f, 0.86f, 0.66f, 1};

    VaelSurveyKit();

    Face bold;

    // Behind the content

    /// Blurs the game and darkens it, most strongly at the window's sides and bottom. For screens whose
    /// `Screen::shade` is 0.
    void Dim(engine::Canvas& root, Element& stage);
    /// Darkens everything except an area at the window's left side. `right`, `top` and `bottom` are that
    /// area's edges, as positions in the frame; the shade fades out just inside them.
    void Surround(Element& stage, float right, float top, float bottom);

    // Texts, lines and pictures

    engine::Text& Text(UiParent parent, std::string_view value, float x, float y, float width, float height,
                       float size, const Colour& colour, bool heavy = false, AlignX alignX = AlignX::Left,
                       AlignY alignY = AlignY::Top);
    /// A text of one line.
    engine::Text& Label(UiParent parent, std::string_view value, float x, float y, float width, float height,
                        float size, const Colour& colour, bool heavy = false, AlignX alignX = AlignX::Left,
                        AlignY alignY = AlignY::Midline);
    engine::Text& Caps(UiParent parent, std::string_view value, float x, float y, float width, float size,
                       const Colour& colour = Soft, AlignX alignX = AlignX::Left);
    struct Heading {
        Ref<engine::Text> title, line;
    };
    Heading Title(UiParent parent, std::string_view title, std::string_view line, float x, float y);
    engine::Image& Rule(UiParent parent, float x, float y, float width, const Colour& colour = Line);
    engine::Image& VRule(UiParent parent, float x, float y, float height, const Colour& colour = Line);
    struct StatView {
        Ref<Element> rect;
        Ref<engine::Text> caption, value;
    };
    /// A caption, with its value at the right end of the line.
    StatView Stat(UiParent parent, std::string_view caption, float x, float y, float width);
    engine::Image& Picture(UiParent parent, float x, float y, float width, float height);

    // Controls

    struct TabView {
        Ref<engine::Button> button;
        Ref<engine::Image> open;
        float width = 0;
    };
    /// A word that is underlined while its page is open.
    TabView Tab(UiParent parent, std::string_view label, float x, float y, std::function<void()> click);
    static void MarkTab(const TabView& tab, bool open);

    struct RowView {
        Ref<engine::Button> button;
        Ref<VaelWorkshopHover> hover;
        Ref<engine::Text> title, stakeText;
        Ref<Element> stake;
    };
    /// A line of a list. A picked row shows its number in a ring.
    RowView Row(UiParent parent, std::string_view name, float x, float y, float width, float height,
                std::function<void()> click);
    static void MarkRow(const RowView& row, bool picked, int number = 0, bool dim = false);

    struct ActionView {
        Ref<engine::Button> button;
        Ref<engine::Text> label, key;
        Ref<engine::Image> underline;
        Ref<Graphic> box;
    };
    /// The main action of a page. If `key` is a key's printed name, it appears before the label.
    ActionView Action(UiParent parent, std::string_view label, std::string_view key, float x, float y,
                      float width, std::function<void()> click);
    static void SetAction(const ActionView& action, std::string_view label, bool enabled);

    /// A button without a background.
    engine::Button& Link(UiParent parent, std::string_view label, float x, float y, float width, float size,
                         std::function<void()> click, AlignX alignX = AlignX::Left);

    /// A row of small squares that shows a level; `SetPips` fills as many as the level says.
    Element& Pips(UiParent parent, float x, float y, int count, float size);
    static void SetPips(Element& row, int level, int count);

private:
    ClickableParts Pressed(Element& area, std::function<void()> click);
    /// The letters of a button, which change colour with its state.
    engine::Text& Letters(engine::Button& button, std::string_view value, float x, float size, float spacing,
                          const Colour& colour, bool heavy, AlignX alignX);
    engine::Image& Fill(UiParent parent, float x, float y, float width, float height, const Colour& colour);
    Graphic& Outline(UiParent parent, std::string_view name, float x, float y, float width, float height,
                     float line, bool round, const Colour& colour);
};
