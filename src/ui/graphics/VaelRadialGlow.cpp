#include "ui/graphics/VaelRadialGlow.h"
#include "engine/maths/Scalar.h"

namespace {
constexpr uint32_t Segments = 48;
struct Ring {
    float radius, alpha; // as shares of the whole glow's radius and alpha
};
constexpr Ring Rings[] = {{0.3f, 0.7f}, {0.62f, 0.26f}, {1, 0}};
} // namespace

void VaelRadialGlow::Fill(GraphicMesh& mesh) {
    engine::Rect rect = PixelRect();
    const Colour& colour = GetColour();
    mesh.AddVertex(rect.Centre(), colour);
    for (const Ring& ring : Rings) {
        for (uint32_t i = 0; i < Segments; i++) {
            float angle = 2 * Pi * float(i) / float(Segments);
            Vec2 way = Vec2(std::cos(angle) * rect.width, std::sin(angle) * rect.height) / 2.0f;
            mesh.AddVertex(rect.Centre() + way * ring.radius, colour.WithAlpha(colour.a * ring.alpha));
        }
    }
    for (uint32_t i = 0; i < Segments; i++) {
        uint32_t next = (i + 1) % Segments;
        mesh.AddTriangle(0, 1 + i, 1 + next);
        for (uint32_t inner = 1; inner <= Segments + 1; inner += Segments) {
            uint32_t outer = inner + Segments;
            mesh.AddTriangle(inner + i, outer + i, outer + next);
            mesh.AddTriangle(inner + i, outer + next, inner + next);
        }
    }
}
