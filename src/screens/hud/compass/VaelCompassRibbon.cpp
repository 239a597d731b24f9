#include "screens/hud/compass/VaelCompassRibbon.h"
#include "engine/maths/Scalar.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "ui/graphics/VaelUiDraw.h"

#include <array>
#include <span>

namespace {

constexpr float UnitsADegree = 320.0f / 90, FadeWidth = 112;
constexpr float LeastTurn = 0.02f; // degrees; smaller turns don't redraw the tape

constexpr Colour TickColour{0.8f, 0.84f, 0.9f, 1}, LineColour{0.72f, 0.78f, 0.87f, 0.46f};
constexpr float LineY = -2.5f, LineWidth = 1.2f, LineStep = 16, TickFoot = -2;
constexpr int DegreesATick = 5;

// The shade behind the thin lines, which would disappear on pale walls and sunlit ground. In units from the
// tape's middle: its lower and its upper edge, and over what height each of them fades.
constexpr float ShadeFrom = -16, ShadeTo = 24, ShadeEdge = 10;

struct Tick {
    float width, height, alpha;
};
constexpr Tick Major{2.2f, 12, 0.96f}, Medium{1.6f, 7.5f, 0.72f}, Minor{1.2f, 4, 0.46f};

const Tick& TickAt(int degrees) { return degrees % 45 == 0 ? Major : degrees % 15 == 0 ? Medium : Minor; }

constexpr Colour PointerColour = Colour::Bytes(251, 177, 57);
constexpr Vec2 Pointer[] = {{-3, 19.5f}, {3, 19.5f}, {0, 14.5f}};
constexpr float PointerRounding = 1;

/// A height, and the opacity there.
using Row = std::pair<float, float>;

/// Adds a strip along the whole tape, in one piece so that no seams are visible.
void AddStrip(GraphicMesh& mesh, std::span<const Row> rows, const Colour& colour) {
    auto count = uint32_t(rows.size()), first = mesh.Count();
    for (float x = -VaelCompassRibbon::End; x <= VaelCompassRibbon::End; x += LineStep) {
        for (auto [y, alpha] : rows) mesh.AddVertex({x, y}, colour.WithAlpha(alpha));
        if (mesh.Count() == first + count) continue;
        for (uint32_t here = mesh.Count() - count, last = here - count; here < mesh.Count() - 1;
             here++, last++) {
            mesh.AddTriangle(last, here, here + 1);
            mesh.AddTriangle(last, here + 1, last + 1);
        }
    }
}

void AddBaseLine(GraphicMesh& mesh) {
    float half = LineWidth / 2, soft = mesh.pixel / 2;
    AddStrip(mesh,
             std::array{Row(LineY - half - soft, 0), Row(LineY - half + soft, LineColour.a),
                        Row(LineY + half - soft, LineColour.a), Row(LineY + half + soft, 0)},
             LineColour);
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
    AddStrip(mesh,
             std::array{Row(ShadeFrom, 0), Row(ShadeFrom + ShadeEdge, VaelHudStyle::Shade.a),
                        Row(ShadeTo - ShadeEdge, VaelHudStyle::Shade.a), Row(ShadeTo, 0)},
             VaelHudStyle::Shade);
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
