#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Sprite.h"

#include <string>

/// Paints sprites from formulas. A painter returns the colour at a point, in canvas units from the lower left
/// corner. Outside of a shape it returns the shape's colour with an alpha of 0, so that no dark fringe
/// appears at the edge.
class SpritePainter {
public:
    static constexpr float TexelsPerUnit = 2; ///< sharp on screens of 2160 rows

    /// Called on several threads.
    using Painter = Colour (*)(Vec2 p);
    static std::shared_ptr<Sprite> Make(std::string name, Vec2 size, Vec4 border, Painter colourAt);

    // Distances from the edges of shapes; negative inside.
    static float Box(Vec2 p, Vec2 middle, Vec2 half, float radius) {
        Vec2 away = glm::abs(p - middle) - half + radius;
        return std::min(std::max(away.x, away.y), 0.0f) + Length(glm::max(away, 0.0f)) - radius;
    }
    /// How much of a texel is inside an edge at this distance.
    static float Cover(float distance) { return Clamp01(0.5f - distance * TexelsPerUnit); }
    /// The first colour over the second, with these alphas instead of their own.
    static Colour Over(Colour top, float topAlpha, Colour below, float belowAlpha);
};
