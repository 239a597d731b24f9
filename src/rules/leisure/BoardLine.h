#pragma once
#include "Game.h"
#include "engine/graphics/Picture.h"
#include "engine/maths/Vector.h"

#include <array>
#include <utility>
#include <vector>

/// A rectangle of pixels; `right` and `top` lie outside of it.
struct PixelBox {
    int left = 0, bottom = 0, right = 0, top = 0;

    bool Empty() const { return left >= right || bottom >= top; }
    PixelBox Common(const PixelBox& other) const;
    void Add(const PixelBox& other); ///< grows until it holds the other one, too
    int64_t Area() const { return Empty() ? 0 : int64_t(right - left) * (top - bottom); }
};

/// Where a picture has changed: a few boxes, so that two pens at its ends don't mean all that lies between.
class PixelBoxes {
public:
    void Add(const PixelBox& box);
    std::vector<PixelBox> Take() { return std::exchange(boxes, {}); }

private:
    std::vector<PixelBox> boxes;
};

/// A thick line of opaque ink with round ends and a soft rim. In pixels.
struct BoardLine {
    using Ink = std::array<uint8_t, 3>; ///< red, green, blue

    Vec2 from{0}, to{0};
    float radius = 1;

    PixelBox Box() const;
    /// Adds boxes in which it lies, tighter ones than `Box`.
    void AddTo(PixelBoxes& boxes) const;
    /// Draws what of it lies in a box. Where it goes on from the line before, their common rim isn't inked
    /// twice, or each joint of a thin line would show as a dot.
    void Draw(Picture& picture, const PixelBox& within, const Ink& ink, const BoardLine* before) const;

private:
    /// How much of a pixel is inked, 0 to 1.
    float Cover(Vec2 pixel) const;
    /// From where to where a row crosses the line, if that had this radius; from > to: nowhere.
    Vec2 Across(float row, float thickness) const;
};
