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

/// The areas of a picture that have changed. They are several boxes, so that changes at two ends of the
/// picture don't include all that lies between.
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
    /// Adds boxes that cover the line: several for a long one, because a single box might cover much more.
    void AddTo(PixelBoxes& boxes) const;
    /// Draws the part of the line that lies in a box. `before` is the line that this one continues, or null.
    /// Their common rim isn't inked twice: otherwise each joint of a thin line would show as a dot.
    void Draw(Picture& picture, const PixelBox& within, const Ink& ink, const BoardLine* before) const;

private:
    /// How much of a pixel is inked, 0 to 1.
    float Cover(Vec2 pixel) const;
    /// The x at which a row of pixels enters and leaves the line, if its radius were `thickness`. If the row
    /// misses the line, the first is larger.
    Vec2 Across(float row, float thickness) const;
};
