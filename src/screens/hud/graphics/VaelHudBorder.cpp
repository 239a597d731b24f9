#include "screens/hud/graphics/VaelHudBorder.h"
#include "ui/graphics/RoundedOutline.h"
#include "ui/theme/VaelUiTheme.h"

namespace {
constexpr int CornerSteps = 8;
constexpr float GlowAlpha = 0.45f;
} // namespace

void VaelHudBorder::Tint(const Colour& colour, float width) {
    if (width != thickness) {
        thickness = width;
        Redraw();
    }
    SetColour(colour);
}

void VaelHudBorder::Fill(GraphicMesh& mesh) {
    const VaelUiTheme& theme = VaelUiTheme::Current();
    const Colour& line = GetColour();
    int steps = chamfer ? 1 : CornerSteps;
    auto ring = [&](float from, float fromAlpha, float to, float toAlpha) {
        auto outer = RoundedOutline(Rect(), radius, steps, from),
             inner = RoundedOutline(Rect(), radius, steps, to);
        uint32_t first = mesh.Count(), count = uint32_t(outer.size());
        for (size_t i = 0; i < count; i++) {
            mesh.AddVertex(outer[i], line.WithAlpha(line.a * fromAlpha));
            mesh.AddVertex(inner[i], line.WithAlpha(line.a * toAlpha));
        }
        for (uint32_t i = 0; i < count; i++) {
            uint32_t here = first + 2 * i, next = first + 2 * ((i + 1) % count);
            mesh.AddTriangle(here, next, next + 1);
            mesh.AddTriangle(here, next + 1, here + 1);
        }
    };
    // Both edges of the frame fade over the width of one pixel.
    engine::Rect rect = Rect();
    float corner = std::min({radius, rect.width / 2, rect.height / 2});
    float width = std::min(thickness * theme.hudRimScale, corner), soft = std::min(mesh.pixel, width) / 2;
    ring(soft, 0, -soft, 1);
    ring(-soft, 1, soft - width, 1);
    ring(soft - width, 1, -width - soft, 0);
    if (theme.hudRimGlow > 0) ring(theme.hudRimGlow, 0, 0, GlowAlpha);
}
