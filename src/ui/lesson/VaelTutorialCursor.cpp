#include "ui/lesson/VaelTutorialCursor.h"
#include "ui/graphics/VaelUiDraw.h"

#include <array>

namespace {

constexpr Vec2 Shape[] = {{0, 0}, {0, -17}, {4, -13}, {7, -20}, {9.2f, -19}, {6.2f, -12.2f}, {12, -12.2f}};
constexpr uint32_t Triangles[][3] = {{0, 1, 2}, {0, 2, 5}, {0, 5, 6}, {2, 3, 4}, {2, 4, 5}};
constexpr float Outline = 1.3f; // how far the outline reaches beyond `Shape`, in the same units
constexpr Colour OutlineColour{0.1f, 0.11f, 0.13f, 1};

} // namespace

void VaelTutorialCursor::SetUnit(float value) {
    if (std::exchange(unit, value) != value) Redraw();
}

void VaelTutorialCursor::Fill(GraphicMesh& mesh) {
    std::array<Vec2, std::size(Shape)> corners;
    for (size_t i = 0; i < corners.size(); i++) corners[i] = Shape[i] * unit;
    VaelUiDraw::Polyline(mesh, corners, 2 * Outline * unit, OutlineColour.WithAlpha(GetColour().a), true);
    uint32_t first = mesh.Count();
    for (Vec2 corner : corners) mesh.AddVertex(corner, GetColour());
    for (auto [a, b, c] : Triangles) mesh.AddTriangle(first + a, first + b, first + c);
    VaelUiDraw::Polyline(mesh, corners, mesh.pixel, GetColour(), true); // softens the edge
}
