#include "ui/lesson/VaelTutorialRing.h"
#include "ui/graphics/RoundedOutline.h"
#include "ui/graphics/VaelUiDraw.h"

void VaelTutorialRing::Set(float newRadius, float newThickness) {
    if (radius == newRadius && thickness == newThickness) return;
    radius = newRadius;
    thickness = newThickness;
    Redraw();
}

void VaelTutorialRing::Fill(GraphicMesh& mesh) {
    constexpr int Steps = 12; // segments per corner
    engine::Rect rect = Rect();
    float round = std::min({radius, rect.width / 2, rect.height / 2});
    if (round > 0)
        VaelUiDraw::Polyline(mesh, RoundedOutline(rect, round, Steps, -thickness / 2), thickness, GetColour(),
                             true);
}
