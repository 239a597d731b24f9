#include "ui/tutorial/VaelTutorialCursor.h"
#include "ui/graphics/VaelUiDraw.h"

namespace {
constexpr Vec2 Shape[] = {{0, 0}, {0, -17}, {4, -13}, {7, -20}, {9.2f, -19}, {6.2f, -12.2f}, {12, -12.2f}};
constexpr int Triangles[][3] = {{0, 1, 2}, {0, 2, 5}, {0, 5, 6}, {2, 3, 4}, {2, 4, 5}};
constexpr float Outline = 1.3f; // in its units
} // namespace

void VaelTutorialCursor::Set(float newUnit, const Colour& fill, const Colour& newOutline) {
    SetColour(fill);
    if (unit == newUnit && outline == newOutline) return;
    unit = newUnit, outline = newOutline;
    Redraw();
}

void VaelTutorialCursor::Fill(GraphicMesh& mesh) {
    std::vector<Vec2> corners;
    for (Vec2 corner : Shape) corners.push_back(corner * unit);
    VaelUiDraw::Polyline(mesh, corners, 2 * Outline * unit, outline, true);
    uint32_t first = mesh.Count();
    for (Vec2 corner : corners) mesh.AddVertex(corner, GetColour());
    for (auto [a, b, c] : Triangles)
        mesh.AddTriangle(first + uint32_t(a), first + uint32_t(b), first + uint32_t(c));
}
