#include "ui/graphics/VaelUiDustSurface.h"
#include "engine/maths/Scalar.h"

namespace {
constexpr int Samples = 40;
constexpr float Inset = 0.6f; // units between the line's ends and the container's edge
// Units over which the line fades out: towards the container's sides, and towards its rim above or below.
constexpr float SideFade = 4, RimFade = 3;
} // namespace

void VaelUiDustSurface::LateUpdate() {
    if (Shown() || wasShown) Redraw();
    wasShown = Shown();
}

void VaelUiDustSurface::Fill(GraphicMesh& mesh) {
    if (!Shown()) return;
    const Colour& colour = GetColour();
    Vec2 centre = Rect().Centre();
    VaelUiDustFill::Shape shape = fill->GetShape();
    float reach = shape.halfWidth - Inset;
    for (int i = 0; i <= Samples; i++) {
        float x = reach * (2 * float(i) / Samples - 1), half = shape.Half(x) - Inset,
              y = fill->Surface(x, shape);
        if (std::abs(y) > half) continue;
        float alpha = Clamp01((reach - std::abs(x)) / SideFade) * Clamp01((half - std::abs(y)) / RimFade);
        Vec2 at = centre + Vec2(x, y);
        uint32_t here = mesh.Count(), last = here - 3;
        mesh.AddVertex(at + Vec2(0, width / 2), colour.WithAlpha(0));
        mesh.AddVertex(at, colour.WithAlpha(colour.a * alpha));
        mesh.AddVertex(at - Vec2(0, width), colour.WithAlpha(0));
        if (here == 0) continue;
        for (uint32_t row = 0; row < 2; row++) {
            mesh.AddTriangle(last + row, here + row, here + row + 1);
            mesh.AddTriangle(last + row, here + row + 1, last + row + 1);
        }
    }
}
