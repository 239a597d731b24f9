#include "screens/hud/graphics/VaelHudFade.h"
#include "engine/maths/Scalar.h"

namespace {
constexpr int Columns = 24;
}

void VaelHudFade::Fill(GraphicMesh& mesh) {
    engine::Rect rect = Rect();
    const Colour& colour = GetColour();
    for (int i = 0; i <= Columns; i++) {
        float share = float(i) / Columns, x = rect.x + rect.width * share;
        float faded = plateau < 1 ? Smoothstep(plateau, 1, share) : 0;
        mesh.AddVertex({x, rect.y}, colour.WithAlpha(colour.a * (1 - faded)));
        mesh.AddVertex({x, rect.Top()}, colour.WithAlpha(colour.a * (1 - faded)));
        if (i == 0) continue;
        uint32_t here = mesh.Count() - 2;
        mesh.AddTriangle(here - 2, here - 1, here + 1);
        mesh.AddTriangle(here - 2, here + 1, here);
    }
}
