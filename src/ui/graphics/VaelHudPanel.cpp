#include "ui/graphics/VaelHudPanel.h"
#include "ui/graphics/RoundedOutline.h"
#include "ui/graphics/VaelUiDraw.h"

namespace {
constexpr int CornerSteps = 8;
}

void VaelHudPanel::Fill(GraphicMesh& mesh) {
    VaelUiDraw::Shape(mesh, RoundedOutline(Rect(), radius, CornerSteps), {&GetColour(), 1});
}
