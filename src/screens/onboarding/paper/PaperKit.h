#pragma once
#include "engine/ui/Element.h"
#include "engine/ui/Text.h"
#include "ui/key/VaelUiKey.h"

/// What the contract and the field manual are both made of: inks, letters, and pieces glued on. Positions and
/// sizes are in units of the page, from the upper left corner of the parent element.
class PaperKit {
public:
    static constexpr Colour Ink = Colour::Bytes(36, 46, 62), Navy = Colour::Bytes(27, 41, 58),
                            Pen = Colour::Bytes(38, 72, 150), Muted = Colour::Bytes(96, 108, 124),
                            Tape = Colour::Bytes(236, 226, 196, 217), Yellow = Colour::Bytes(255, 226, 120),
                            Blue = Colour::Bytes(150, 226, 240), StampInk = Colour::Bytes(205, 64, 44, 158),
                            Red = Colour::Bytes(196, 60, 44);

    /// `scale` applies to letters and tape, and to lengths that are passed through `S`.
    explicit PaperKit(float scale = 1) : scale(scale) {}

protected:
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

    /// Adds a text, as high as it needs to be.
    static Text& Write(UiParent on, std::string_view text, const Type& type, float x, float top, float width);
    /// Adds a text on one line. If it is too long, its letters shrink, down to `smallest`.
    Text& Line(UiParent on, std::string_view text, const Type& type, float x, float top, float width,
               float height, float smallest) const;
    static Element& Panel(UiParent on, const Colour& colour, float x, float top, float width, float height,
                          float radius);
    /// If the picture is missing, the element stays empty.
    static Element& Picture(UiParent on, const std::string& name, const Colour& tint, float x, float top,
                            float width, float height);
    /// Adds one of the pictures in the field manual's folder, turned counter-clockwise about its middle by
    /// `turn` degrees.
    static Element& Centred(UiParent on, const std::string& name, const Colour& tint, Vec2 middle, Vec2 size,
                            float turn);
    void TapeAt(UiParent on, Vec2 middle, float turn, float width = 170) const;
    /// Turns an element about its middle, counter-clockwise.
    static Element& Turn(Element& element, float degrees);

    float scale;
};
