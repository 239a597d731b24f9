#pragma once
#include "screens/onboarding/manual/VaelHowToPlayPages.h"
#include "screens/onboarding/paper/PaperKit.h"

#include <initializer_list>
#include <span>

/// Fills one page of the field manual from top to bottom: most calls place something at `y` and move `y`
/// down. Positions are measured from the page's upper left corner, in the units of `Width` and `Height`.
class VaelHowToPlayPages::Layout : public PaperKit {
public:
    static constexpr const char *KeyHex = "#C4561C", *MutedHex = "#606C7C";

    /// `scale` changes the size of letters and gaps, so that a page can be made to fit.
    Layout(Element& page, int number, float scale);

    float x0, x1; ///< the column's left and right edges
    float y;      ///< where the top of the next part goes
    float Wide() const { return x1 - x0; }
    float Over() const { return y - (Height - Bottom); } ///< by how much the page is too long
    static constexpr float Top = 84, Bottom = 96, Room = Height - Top - Bottom;

    void Space(float pixels) { y += S(pixels); }
    void Runner(); ///< adds the manual's title at the top, and the page's number
    void Heading(std::string_view title, float size);
    void Caps(std::string_view text, float size, const Colour& tint = Muted);
    void Para(std::string_view text, float gap = 24, bool bullet = false);
    void Bullet(std::string_view text) { Para(text, 16, true); }
    /// Adds words written by hand. Here and in `StickyNote`, keys are marked as in `<key>G</key>`.
    void Hand(std::string_view text, float size, float turn, const Colour& tint = Pen);
    void Owner(std::string_view name);
    void Logo(std::string_view title, std::string_view subtitle);
    void Stamp(Vec2 middle, float turn, float size);
    void Opener(int chapter, std::string_view intro); ///< the chapter's number, name and a remark
    void Contents();

    struct KeyLine {
        std::vector<std::string> keys; ///< labels of keys, buttons or sticks; empty ones are left out
        std::string_view meaning;
    };
    void Keys(std::span<const KeyLine> lines);
    void Keys(std::initializer_list<KeyLine> lines) { Keys(std::span(lines.begin(), lines.size())); }
    void Photo(std::string_view name, std::string_view caption, float turn, float share);
    void StickyNote(std::string_view title, std::string_view text, const Colour& tint = Yellow,
                    float turn = 2.5f);
    void Loop(std::span<const std::string_view> steps, std::string_view middle);
    struct Tick {
        std::string_view name, note;
    };
    void Ticks(std::initializer_list<Tick> items);
    void Boxes(std::initializer_list<Tick> items); ///< like `Ticks`, but with empty boxes
    struct Ware {
        std::string icon;
        float turn;
        std::string name, size, price;
    };
    void Wares(std::span<const Ware> wares);
    void CoverTitle(std::string_view title, std::string_view division);

private:
    Element& Key(UiParent on, const std::string& label, float high) const;
    Text& WriteByHand(std::string words, const Type& type, float x, float top, float width) const;
    void Item(const Tick& item);
    Element& Card(float top, float width, float height, float turn, float shadow);

    Ref<Element> page;
    int number, chapter;
    Colour colour; ///< the chapter's; on other pages, that of chapter 1
};
