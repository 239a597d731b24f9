#pragma once
#include "screens/mobile/TouchButton.h"

#include <array>

/// The positions of the touch controls, in units of a screen of 1920 × 1080. A theme may choose another
/// arrangement, with round buttons in a fan around the thumb.
struct TouchLayout {
    static const TouchLayout& Current();

    struct Spot {
        TouchButton::Pad pad;
        TouchButton::Symbol icon;
        Vec2 position; ///< of its middle, from the lower right corner
        float size;
        TouchButton::Shape shape = TouchButton::Shape::Tile;
    };
    std::array<Spot, 8> buttons;
    Vec2 stick; ///< its resting place, from the lower left corner
    float stickSize, knobSize;
    Vec2 arrowSize;              ///< of the two arrows beside the tool belt
    float arrowGap, arrowHeight; ///< to an arrow's middle, from the belt's end and from the lower edge

    /// Controls that players seldom need, and the handle that opens them: a drawer, or a theme's list.
    /// Positions are measured from the upper left corner.
    struct Options {
        Vec2 handle, handleSize;
        TouchButton::Symbol opens, closes;
        const char* closesWord;
        Vec2 corner, buttonSize;
        Vec2 first, step; ///< inside the drawer: middle of the first button, and distance to the next
        TouchButton::Shape shape;
        float letters;
    };
    static const Options& CurrentOptions();
};
