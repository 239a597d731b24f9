#include "ui/graphics/VaelUiGlobe.h"
#include "engine/maths/Scalar.h"

namespace {
constexpr uint32_t Rings = 14, Segments = 64;
// Texture coordinates are computed for points moved inwards to this share of their distance from the middle.
// On the edge itself, all points of one side would have the same longitude.
constexpr float Rim = 0.999f;
} // namespace

void VaelUiGlobe::Turn(float radians) {
    if (std::exchange(spin, radians) != radians) Redraw();
}

Vec2 VaelUiGlobe::Uv(Vec2 point) const {
    float across = std::sqrt(std::max(0.0f, 1 - point.y * point.y)); // half the disc's width at this height
    float longitude = across > 1e-4f ? std::asin(Clamp(point.x / across, -1.0f, 1.0f)) : 0;
    float latitude = std::asin(Clamp(point.y, -1.0f, 1.0f));
    return {repeatsAround * (longitude + spin) / (2 * Pi), (latitude / Pi + 0.5f) * repeatsUp};
}

void VaelUiGlobe::Fill(GraphicMesh& mesh) {
    engine::Rect rect = Rect();
    float radius = std::min(rect.width, rect.height) / 2;
    if (radius <= 0) return;
    const Colour& colour = GetColour();
    mesh.AddVertex(rect.Centre(), colour, Uv(Vec2(0)));
    for (uint32_t ring = 1; ring <= Rings + 1; ring++) { // the last one is the soft edge
        bool edge = ring > Rings;
        float share = edge ? 1 : float(ring) / Rings;
        for (uint32_t i = 0; i < Segments; i++) {
            float angle = 2 * Pi * float(i) / Segments;
            Vec2 way(std::cos(angle), std::sin(angle));
            mesh.AddVertex(rect.Centre() + way * (radius * share + (edge ? mesh.pixel : 0)),
                           edge ? colour.WithAlpha(0) : colour, Uv(way * (share * Rim)));
        }
    }
    for (uint32_t i = 0; i < Segments; i++) {
        uint32_t next = (i + 1) % Segments;
        mesh.AddTriangle(0, 1 + i, 1 + next);
        for (uint32_t inner = 1; inner <= Rings * Segments; inner += Segments) {
            uint32_t outer = inner + Segments;
            mesh.AddTriangle(inner + i, outer + i, outer + next);
            mesh.AddTriangle(inner + i, outer + next, inner + next);
        }
    }
}
