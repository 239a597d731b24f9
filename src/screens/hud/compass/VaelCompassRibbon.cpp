#include "screens/hud/compass/VaelCompassRibbon.h"
#include "engine/maths/Scalar.h"
#include "ui/graphics/VaelUiDraw.h"

namespace {

constexpr float UnitsADegree = 320.0f / 90, FadeWidth = 112;
constexpr float LeastTurn = 0.02f; // degrees that can be seen

constexpr Colour TickColour{0.8f, 0.84f, 0.9f, 1}, LineColour{0.72f, 0.78f, 0.87f, 0.46f};
constexpr float LineY = -2.5f, LineWidth = 1.2f, LineStep = 16, TickFoot = -2;
constexpr int DegreesATick = 5;

struct Tick {
    float width, height, alpha;
};
constexpr Tick Major{2.2f, 12, 0.96f}, Medium{1.6f, 7.5f, 0.72f}, Minor{1.2f, 4, 0.46f};

const Tick& TickAt(int degrees) { return degrees % 45 == 0 ? Major : degrees % 15 == 0 ? Medium : Minor; }

constexpr Colour PointerColour = Colour::Bytes(251, 177, 57);
constexpr Vec2 Pointer[] = {{-3, 19.5f}, {3, 19.5f}, {0, 14.5f}};
constexpr float PointerRounding = 1;

/// One strip, so that no seams show in it.
void AddBaseLine(GraphicMesh& mesh) {
    float half = LineWidth / 2, soft = mesh.pixel / 2;
    const std::pair<float, float> across[] = {
        {-half - soft, 0.0f}, {-half + soft, LineColour.a}, {half - soft, LineColour.a}, {half + soft, 0.0f}};
    for (float x = -VaelCompassRibbon::End; x <= VaelCompassRibbon::End; x += LineStep) {
        for (auto [y, alpha] : across) mesh.AddVertex({x, LineY + y}, LineColour.WithAlpha(alpha));
        if (mesh.Count() == 4) continue;
        for (uint32_t here = mesh.Count() - 4, last = here - 4; here < mesh.Count() - 1; here++, last++) {
            mesh.AddTriangle(last, here, here + 1);
            mesh.AddTriangle(last, here + 1, last + 1);
        }
    }
}

} // namespace

float VaelCompassRibbon::PlaceOf(float bearing) { return WrapDegrees(bearing) * UnitsADegree; }

float VaelCompassRibbon::EdgeFade(float x) { return Smoothstep(Clamp01((End - std::abs(x)) / FadeWidth)); }

void VaelCompassRibbon::FadeEnds(GraphicMesh& mesh, float middle) {
    for (CanvasVertex& vertex : mesh.vertices) {
        auto alpha = uint32_t(float(vertex.colour >> 24) * EdgeFade(middle + vertex.position.x));
        vertex.colour = (vertex.colour & 0xffffff) | alpha << 24;
    }
}

void VaelCompassRibbon::SetHeading(float degrees) {
    if (std::abs(WrapDegrees(degrees - heading)) < LeastTurn) return;
    heading = degrees;
    Redraw();
}

void VaelCompassRibbon::Fill(GraphicMesh& mesh) {
    AddBaseLine(mesh);
    for (int degrees = 0; degrees < 360; degrees += DegreesATick) {
        float x = PlaceOf(float(degrees) - heading);
        if (std::abs(x) >= End) continue;
        const Tick& tick = TickAt(degrees);
        Colour colour = TickColour.WithAlpha(tick.alpha);
        VaelUiDraw::Bar(mesh, {x, TickFoot}, {x, TickFoot + tick.height}, tick.width, colour, colour);
    }
    FadeEnds(mesh, 0);
    VaelUiDraw::Tri(mesh, Pointer[0], Pointer[1], Pointer[2], PointerColour);
    VaelUiDraw::Polyline(mesh, Pointer, 2 * PointerRounding, PointerColour, true);
}
