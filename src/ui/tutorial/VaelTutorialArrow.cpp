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
    std::vector<float> places{from};
    for (float place : along) {
        if (place > from && place < to) places.push_back(place);
    }
    places.push_back(to);
    // Each place has a soft rim, two edges, and a soft rim.
    const float across[] = {-wide / 2 - mesh.pixel, -wide / 2, wide / 2, wide / 2 + mesh.pixel};
    uint32_t first = mesh.Count();
    for (float place : places) {
        Vec2 way = Normalize(At(place + 1) - At(place - 1)), aside(-way.y, way.x);
        for (int i = 0; i < 4; i++)
            mesh.AddVertex(At(place) + aside * across[i], i == 0 || i == 3 ? colour.WithAlpha(0) : colour);
    }
    for (uint32_t i = 1; i < places.size(); i++) {
        for (uint32_t side = 0; side < 3; side++) {
            uint32_t here = first + 4 * i + side, before = here - 4;
            mesh.AddTriangle(before, here, here + 1);
            mesh.AddTriangle(before, here + 1, before + 1);
        }
    }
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
