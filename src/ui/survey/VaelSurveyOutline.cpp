#include "ui/survey/VaelSurveyOutline.h"
#include "ui/graphics/VaelUiDraw.h"

void VaelSurveyOutline::Set(float lineWidth, bool asCircle) {
    if (width == lineWidth && round == asCircle) return;
    width = lineWidth;
    round = asCircle;
    Redraw();
}

void VaelSurveyOutline::Fill(GraphicMesh& mesh) {
    engine::Rect rect = Rect();
    const Colour& colour = GetColour();
    if (round) {
        float radius = std::min(rect.width, rect.height) / 2 - width / 2;
        return VaelUiDraw::Arc(mesh, rect.Centre(), radius, width, 0, 360, colour, false);
    }
    Vec2 low(rect.x, rect.y), high(rect.x + rect.width, rect.y + rect.height);
    VaelUiDraw::Box(mesh, low, {high.x, low.y + width}, colour, colour);
    VaelUiDraw::Box(mesh, {low.x, high.y - width}, high, colour, colour);
    VaelUiDraw::Box(mesh, {low.x, low.y + width}, {low.x + width, high.y - width}, colour, colour);
    VaelUiDraw::Box(mesh, {high.x - width, low.y + width}, {high.x, high.y - width}, colour, colour);
}
