#include "ui/graphics/VaelHudPanel.h"
#include "ui/graphics/RoundedOutline.h"
#include "ui/graphics/VaelUiDraw.h"

namespace {
constexpr int CornerSteps = 8;
}

void VaelHudPanel::Fill(GraphicMesh& mesh) {
    auto outline = RoundedOutline(Rect(), radius, CornerSteps);
    if (line > 0)
        VaelUiDraw::Polyline(mesh, outline, line, GetColour(), true);
    else
        VaelUiDraw::Shape(mesh, outline, {&GetColour(), 1});
}
