#pragma once
#include "engine/ui/Element.h"
#include "engine/ui/Text.h"
#include "screens/onboarding/manual/VaelHowToPlayPages.h"
#include "ui/key/VaelUiKey.h"

#include <initializer_list>
#include <span>

/// Fills one page of the field manual from top to bottom: each call places something at `y` and moves it
/// down. Lengths are in units of the page, from its upper left corner.
class VaelHowToPlayPages::Layout {
public:
    static constexpr Colour Ink = Colour::Bytes(36, 46, 62), Navy = Colour::Bytes(27, 41, 58),
                            Pen = Colour::Bytes(38, 72, 150), Muted = Colour::Bytes(96, 108, 124),
                            Tape = Colour::Bytes(236, 226, 196, 217), Yellow = Colour::Bytes(255, 226, 120),
                            Blue = Colour::Bytes(150, 226, 240), StampInk = Colour::Bytes(205, 64, 44, 158),
                            Red = Colour::Bytes(196, 60, 44);
    static constexpr const char *KeyHex = "#C4561C", *MutedHex = "#606C7C";

    /// `scale` shrinks what didn't fit.
    Layout(Element& page, int number, float scale);

    float x0, x1; ///< of the column
    float y;      ///< where the next thing begins
    float Wide() const { return x1 - x0; }
    float Over() const { return y - (Height - Bottom); } ///< by which it is too long
    static constexpr float Top = 84, Bottom = 96, Room = Height - Top - Bottom;

    void Space(float pixels) { y += S(pixels); }
    void Runner(); ///< the line at the head and the page's number
    void Heading(std::string_view title, float size);
    void Caps(std::string_view text, float size, const Colour& tint = Muted);
    void Para(std::string_view text, float gap = 24, bool bullet = false);
    void Bullet(std::string_view text) { Para(text, 16, true); }
    void Hand(std::string_view text, float size, float turn, const Colour& tint = Pen);
    void Owner(std::string_view name);
    void Logo(std::string_view title, std::string_view subtitle);
    void Stamp(Vec2 middle, float turn, float size);
    void Opener(int chapter, std::string_view intro); ///< its number, its name and a remark
    void Contents();

    struct KeyLine {
        std::vector<std::string> keys; ///< as they are printed; empty ones are left out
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
    struct Ware {
        std::string icon;
        float turn;
        std::string name, size, price;
    };
    void Wares(std::span<const Ware> wares);
    void CoverTitle(std::string_view title, std::string_view division);

private:
    float S(float length) const { return scale * length; }
    struct Type {
        std::shared_ptr<Font> font;
        float size;
        Colour colour;
        AlignX align = AlignX::Left;
        float lineSpacing = 0, spacing = 0;
    };
    Type Serif(float size, const Colour& colour = Ink) const;
    Type Bold(float size, const Colour& colour = Navy) const;
    Type Written(float size, const Colour& colour = Pen) const;
    /// As high as it needs to be.
    Text& Write(UiParent on, std::string_view text, const Type& type, float x, float top, float width);
    /// On one line, smaller if need be.
    Text& Line(UiParent on, std::string_view text, const Type& type, float x, float top, float width,
               float height, float smallest);
    Element& Panel(UiParent on, const Colour& colour, float x, float top, float width, float height,
                   float radius);
    /// Nothing where the picture is missing.
    Element& Picture(UiParent on, const std::string& name, const Colour& tint, float x, float top,
                     float width, float height);
    Element& Centred(UiParent on, const std::string& name, const Colour& tint, Vec2 middle, Vec2 size,
                     float turn);
    Element& Card(float top, float width, float height, float turn, float shadow);
    void TapeAt(Vec2 middle, float turn, float width = 170);

    Ref<Element> page;
    int number, chapter;
    float scale;
    Colour colour; ///< the chapter's
};
