#include "ui/graphics/RoundedOutline.h"
#include "engine/maths/Scalar.h"

std::vector<Vec2> RoundedOutline(const Rect& rect, float radius, int steps, float grown) {
    radius = std::min({radius, rect.width / 2, rect.height / 2});
    Vec2 half = Vec2(rect.width, rect.height) / 2.0f - radius;
    constexpr Vec2 Sides[] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};
    std::vector<Vec2> points;
    for (int corner = 0; corner < 4; corner++) {
        for (int step = 0; step <= steps; step++) {
            float angle = (float(corner) + float(step) / float(steps)) * Pi / 2;
            points.push_back(rect.Centre() + half * Sides[corner] +
                             (radius + grown) * Vec2(std::cos(angle), std::sin(angle)));
        }
    }
    return points;
}
