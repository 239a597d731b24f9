#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Sprite.h"

#include <string>

/// Paints sprites from formulas. A painter returns the colour at a point, which is given in canvas units from
/// the sprite's lower left corner. Outside of a shape it returns the shape's colour with an alpha of 0, so
/// that no dark fringe appears at the edge.
class SpritePainter {
public:
    static constexpr float TexelsPerUnit = 2; ///< sharp on screens up to 2160 pixels high

    /// Returns the colour at a point. It is called on several threads at once.
    using Painter = Colour (*)(Vec2 p);
    static std::shared_ptr<Sprite> Make(std::string name, Vec2 size, Vec4 border, Painter colourAt);

    /// The distance of a point from the edge of a box with round corners; negative inside.
    static float Box(Vec2 p, Vec2 middle, Vec2 half, float radius) {
        Vec2 away = glm::abs(p - middle) - half + radius;
        return std::min(std::max(away.x, away.y), 0.0f) + Length(glm::max(away, 0.0f)) - radius;
    }
    /// The share of a texel that a shape covers. `distance` is from the texel's middle to the shape's edge,
    /// negative inside the shape.
    static float Cover(float distance) { return Clamp01(0.5f - distance * TexelsPerUnit); }
    /// Draws the first colour over the second, with these alphas instead of their own.
    static Colour Over(Colour top, float topAlpha, Colour below, float belowAlpha);
};
