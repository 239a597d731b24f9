#include "ui/tutorial/VaelTutorialArrow.h"
#include "engine/maths/Scalar.h"
#include "ui/graphics/VaelUiDraw.h"

#include <algorithm>
#include <cmath>

Vec2 VaelTutorialArrow::At(float distance) const {
    size_t next = size_t(std::ranges::lower_bound(along, distance) - along.begin());
    if (next >= points.size()) return points.back();
    if (next == 0) return points.front();
    float length = along[next] - along[next - 1];
    return Lerp(points[next - 1], points[next], length > 0 ? (distance - along[next - 1]) / length : 0);
}

void VaelTutorialArrow::Strip(GraphicMesh& mesh, float from, float to, float wide,
                              const Colour& colour) const {
    Vec2 last = At(from);
    auto lead = [&](Vec2 next) {
        if (Distance(last, next) > 1e-3f) VaelUiDraw::Bar(mesh, last, next, wide, colour, colour);
        last = next;
    };
    for (size_t i = 0; i < points.size(); i++) {
        if (along[i] > from && along[i] < to) lead(points[i]);
    }
    lead(At(to));
}

void VaelTutorialArrow::Fill(GraphicMesh& mesh) {
    if (points.size() < 2) return;
    along.assign(1, 0);
    for (size_t i = 1; i < points.size(); i++)
        along.push_back(along.back() + Distance(points[i - 1], points[i]));
    float length = along.back(), shaft = length - 0.85f * headLength; // the dashes end under the head
    if (length < headLength + 1) return;
    Vec2 tip = points.back(), way = Normalize(tip - At(length - headLength * 0.5f)), aside(-way.y, way.x);

    for (float grown : {outline, 0.0f}) {
        const Colour colour =
            grown > 0 ? outlineColour.WithAlpha(outlineColour.a * GetColour().a) : GetColour();
        float step = dash + gap;
        for (float at = march - step * std::floor(march / step) - step; at < shaft; at += step) {
            float from = std::max(std::max(at, 0.0f) - grown, 0.0f), to = std::min(shaft, at + dash) + grown;
            if (to - from > 1) Strip(mesh, from, to, width + 2 * grown, colour);
        }
        Vec2 base = tip - way * (headLength + 1.2f * grown);
        Vec2 half = aside * (headWidth * 0.5f + 1.7f * grown);
        VaelUiDraw::Tri(mesh, tip + way * (2.2f * grown), base + half, base - half, colour);
    }
}
