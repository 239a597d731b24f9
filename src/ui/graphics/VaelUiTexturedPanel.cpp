#include "ui/graphics/VaelUiTexturedPanel.h"
#include "ui/graphics/RoundedOutline.h"

void VaelUiTexturedPanel::Shift(Vec2 repetitions) {
    if (std::exchange(offset, repetitions) != repetitions) Redraw();
}

Vec2 VaelUiTexturedPanel::Uv(Vec2 point, const engine::Rect& rect) const {
    return offset + (point - Vec2(rect.x, rect.y)) / std::max(tile, 1.0f);
}

void VaelUiTexturedPanel::Fill(GraphicMesh& mesh) {
    constexpr int CornerSteps = 10;
    engine::Rect rect = Rect();
    if (rect.width <= 0 || rect.height <= 0) return;
    float round = std::min(radius, std::min(rect.width, rect.height) / 2);
    std::vector<Vec2> rim = RoundedOutline(rect, round, CornerSteps),
                      edge = RoundedOutline(rect, round, CornerSteps, mesh.pixel);
    const Colour& colour = GetColour();
    mesh.AddVertex(rect.Centre(), colour, Uv(rect.Centre(), rect));
    for (size_t i = 0; i < rim.size(); i++) {
        mesh.AddVertex(rim[i], colour, Uv(rim[i], rect));
        mesh.AddVertex(edge[i], colour.WithAlpha(0), Uv(rim[i], rect));
    }
    for (uint32_t i = 0; i < rim.size(); i++) {
        uint32_t here = 1 + 2 * i, next = 1 + 2 * ((i + 1) % uint32_t(rim.size()));
        mesh.AddTriangle(0, here, next);
        mesh.AddTriangle(here, here + 1, next + 1);
        mesh.AddTriangle(here, next + 1, next);
    }
}
