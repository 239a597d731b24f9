#include "ui/lesson/VaelTutorialArrow.h"
#include "engine/maths/Scalar.h"
#include "ui/graphics/VaelUiDraw.h"

std::vector<Vec2> VaelTutorialArrow::Piece(float from, float to, float margin) const {
    std::vector<Vec2> piece;
    float start = 0;
    for (size_t i = 1; i < points.size() && start < to; i++) {
        float length = Distance(points[i - 1], points[i]), end = start + length;
        auto at = [&](float distance) { return Lerp(points[i - 1], points[i], (distance - start) / length); };
        if (end > from && length > 0) {
            if (piece.empty()) piece.push_back(at(from));
            if (end >= to)
                piece.push_back(at(to));
            else if (end > from + margin && end < to - margin)
                piece.push_back(points[i]);
        }
        start = end;
    }
    return piece;
}

void VaelTutorialArrow::Fill(GraphicMesh& mesh) {
    float length = 0;
    for (size_t i = 1; i < points.size(); i++) length += Distance(points[i - 1], points[i]);
    if (length < headLength + 1) return;
    // The dashes stop at `foot`, which the head covers.
    float foot = length - 0.85f * headLength, period = dash + gap;
    auto last = Piece(length - 1, length - 0.01f, 0);
    Vec2 tip = points.back(), way = Normalize(tip - last.front()), aside(-way.y, way.x);

    auto draw = [&](const Colour& colour, float grown) {
        for (float from = FloorMod(march, period) - period; from < foot; from += period) {
            float a = std::max(std::max(from, 0.0f) - grown, 0.0f), b = std::min(foot, from + dash) + grown;
            if (b - a > 1)
                VaelUiDraw::Polyline(mesh, Piece(a, b, width / 2 + grown), width + 2 * grown, colour);
        }
        Vec2 base = tip - way * (headLength + 1.2f * grown), half = aside * (headWidth / 2 + 1.7f * grown);
        VaelUiDraw::Tri(mesh, tip + way * (2.2f * grown), base + half, base - half, colour);
    };
    draw(outlineColour.WithAlpha(outlineColour.a * GetColour().a), outline);
    draw(GetColour(), 0);
}
