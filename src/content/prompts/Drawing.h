#pragma once
#include "Game.h"
#include "engine/graphics/Picture.h"
#include "engine/maths/Scalar.h"
#include "ui/workshop/SpritePainter.h"

#include <string_view>

/// A small picture that is drawn shape by shape. A shape is a function that returns how far a point is
/// outside its edge; inside, that is below 0. Points are in pixels from the lower left corner.
class Drawing {
public:
    Drawing(int width, int height) : picture(width, height) {}

    template <class Shape> void Fill(Shape&& outside, Colour colour) {
        Fill(outside, colour, Vec2(0), Vec2(float(picture.width), float(picture.height)));
    }
    /// Fills only within a rectangle, which must contain the shape.
    template <class Shape> void Fill(Shape&& outside, Colour colour, Vec2 low, Vec2 high) {
        for (int y = std::max(int(low.y), 0); y < std::min(int(high.y) + 1, picture.height); y++) {
            for (int x = std::max(int(low.x), 0); x < std::min(int(high.x) + 1, picture.width); x++)
                Cover(x, y, colour, Clamp01(0.5f - outside(Vec2(float(x) + 0.5f, float(y) + 0.5f))));
        }
    }
    /// Writes in the interface's bold letters, centred on `middle`.
    void Write(std::string_view text, Vec2 middle, float capHeight, Colour colour);
    static float TextWidth(std::string_view text, float capHeight);

    Picture picture;

private:
    void Cover(int x, int y, Colour colour, float share);
};

// Shapes
inline float Disc(Vec2 p, Vec2 middle, float radius) { return Distance(p, middle) - radius; }
inline float Ring(Vec2 p, Vec2 middle, float radius, float width) {
    return std::abs(Disc(p, middle, radius)) - width / 2;
}
inline float Box(Vec2 p, Vec2 low, Vec2 high, float round) {
    return SpritePainter::Box(p, (low + high) * 0.5f, (high - low) * 0.5f, round);
}
inline float Line(Vec2 p, Vec2 from, Vec2 to, float width) {
    Vec2 along = to - from;
    return Distance(p, from + along * Clamp01(Dot(p - from, along) / Dot(along, along))) - width / 2;
}
