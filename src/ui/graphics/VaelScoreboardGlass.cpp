#include "ui/graphics/VaelScoreboardGlass.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Scalar.h"
#include "ui/graphics/RoundedOutline.h"

void VaelScoreboardGlass::SetTint(const Tint& value) {
    if (tint == value) return;
    tint = value;
    Redraw();
}

void VaelScoreboardGlass::SetRadius(float units) {
    if (radius == units) return;
    radius = units;
    Redraw();
}

void VaelScoreboardGlass::SetFrosted(bool on) {
    if (frosted == on) return;
    frosted = on;
    SetMaterial(on ? std::make_shared<Material>("Vael/ScoreboardGlass") : nullptr);
    Redraw();
}

// For each point of the outline, the pane has one vertex and the rim three: inside, on the edge, and outside,
// where the rim has faded out.
void VaelScoreboardGlass::Fill(GraphicMesh& mesh) {
    constexpr int CornerSteps = 10;
    constexpr float LeastRim = 0.4f; // brightness of the rim at the bottom, as a share of that at the top
    engine::Rect rect = Rect();
    if (rect.width <= 0 || rect.height <= 0) return;
    float pixel = 1 / std::max(CanvasScale(), 0.1f);
    float round = Clamp(radius, pixel, std::max(std::min(rect.width, rect.height) / 2, pixel));
    const Colour& own = GetColour();
    // The shader needs the tint's alpha separately from the pane's own, and reads it from the texture
    // coordinates.
    auto pane = [&](Vec2 at, const Colour& colour) {
        Colour shown = colour * own;
        mesh.AddVertex(at, frosted ? shown.WithAlpha(own.a) : shown, frosted ? Vec2(colour.a, 1) : Vec2(0));
    };
    pane(rect.Centre(), Lerp(tint.bottom, tint.top, 0.5f));
    auto inner = RoundedOutline(rect, round, CornerSteps, -std::min(pixel, round)),
         edge = RoundedOutline(rect, round, CornerSteps),
         outer = RoundedOutline(rect, round, CornerSteps, pixel);
    uint32_t count = uint32_t(edge.size());
    for (uint32_t i = 0; i < count; i++) {
        float up = Clamp01((edge[i].y - rect.y) / rect.height);
        Colour line = tint.rim * own;
        line.a *= Lerp(LeastRim, 1.0f, up);
        pane(inner[i], Lerp(tint.bottom, tint.top, up));
        mesh.AddVertex(inner[i], line, Vec2(0));
        mesh.AddVertex(edge[i], line, Vec2(0));
        mesh.AddVertex(outer[i], line.WithAlpha(0), Vec2(0));
    }
    for (uint32_t i = 0; i < count; i++) {
        uint32_t here = 1 + 4 * i, next = 1 + 4 * ((i + 1) % count);
        mesh.AddTriangle(0, here, next);
        for (uint32_t ring : {1u, 2u}) {
            mesh.AddTriangle(here + ring, here + ring + 1, next + ring + 1);
            mesh.AddTriangle(here + ring, next + ring + 1, next + ring);
        }
    }
}
