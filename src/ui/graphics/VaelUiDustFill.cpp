#include "ui/graphics/VaelUiDustFill.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"

namespace {

constexpr int Columns = 48;
constexpr float Empty = 0.001f; // a level up to this is drawn as empty
constexpr float EaseRate = 7, Settled = 0.0005f;
// The waves move at `CalmSpeed`, in radians per second. For each 1 of `slosh` they get up to `SloshHeight`
// units higher, and `SloshSpeed` faster.
constexpr float SloshHeight = 3.5f, CalmSpeed = 1.4f, SloshSpeed = 4;
constexpr float WavesRepeat = 200 * Pi; // radians after which the surface's two waves repeat
constexpr float DarkestDepth = 1.3f;    // in half heights of the container; dust is no darker further down

} // namespace

void VaelUiDustFill::EaseTo(float target) {
    if (goal < 0) level = target;
    goal = Clamp01(target);
}

void VaelUiDustFill::Update() {
    float seconds = Time::UnscaledDelta();
    phase = FloorMod(phase + seconds * (SloshSpeed * slosh + CalmSpeed), WavesRepeat);
    if (goal >= 0 && std::abs(level - goal) > Settled) {
        level += Ease(EaseRate, seconds) * (goal - level);
    }
    bool hasWaves = level > Empty && level < 1 - Empty;
    if (hasWaves || level != drawnLevel) Redraw();
    drawnLevel = level;
}

// Shape and colour

VaelUiDustFill::Shape VaelUiDustFill::GetShape() const {
    Vec2 half = GetElement().RectSize() / 2.0f;
    float least = std::min(half.x, half.y);
    return corner < 0 ? Shape{least, least, least} : Shape{half.x, half.y, std::min(corner, least)};
}

float VaelUiDustFill::Shape::Half(float x) const {
    float intoCorner = std::abs(x) - (halfWidth - radius);
    if (intoCorner <= 0) return halfHeight;
    return halfHeight - radius + std::sqrt(std::max(0.0f, radius * radius - intoCorner * intoCorner));
}

float VaelUiDustFill::Surface(float x, const Shape& shape) const {
    // A container that is nearly empty or nearly full has little room for waves.
    float room = Clamp01(10 * level) * Clamp01(10 * (1 - level));
    float waves = 0.7f * std::sin(0.11f * x + phase) + 0.3f * std::sin(0.23f * x - 1.37f * phase);
    return shape.halfHeight * (2 * level - 1) + (wave + SloshHeight * slosh) * room * waves;
}

Colour VaelUiDustFill::Depth(float below, float deepest) const {
    float light = 1 - Clamp01(below / (DarkestDepth * deepest));
    return Lerp(deep, GetColour(), light).WithAlpha(GetColour().a);
}

// Drawing

void VaelUiDustFill::Fill(GraphicMesh& mesh) {
    Shape shape = GetShape();
    float width = shape.halfWidth, height = shape.halfHeight;
    if (level <= Empty || width <= 0) return;
    bool round = corner < 0;
    Vec2 centre = Rect().Centre();
    Colour edge = GetColour().WithAlpha(0);
    auto add = [&](Vec2 p, const Colour& colour) {
        mesh.AddVertex(centre + p, colour, (p + Vec2(width, height)) / std::max(tile, 1.0f));
    };
    for (int i = 0; i <= Columns; i++) {
        // The columns are closer together towards the sides, where the rim is steep.
        float x = -width * std::cos(Pi * float(i) / Columns), half = shape.Half(x),
              surface = Surface(x, shape);
        Vec2 bottom(x, -half), top(x, Clamp(surface, -half, half));
        // Soft edges reach one pixel outwards; above the dust's open surface, one and a half.
        Vec2 below = round && Dot(bottom, bottom) > 1e-4f ? Normalize(bottom) : Vec2(0, -1);
        Vec2 above = top.y < half - 0.01f             ? Vec2(0, 1.5f)
                     : round && Dot(top, top) > 1e-4f ? Normalize(top)
                                                      : Vec2(0, 1);
        // Where there is no dust, the soft edges would leave a line along the rim.
        float dusty = Clamp01((surface + half) / mesh.pixel);
        auto body = [&](float y) { return Depth(surface - y, height).WithAlpha(GetColour().a * dusty); };
        add(bottom + below * mesh.pixel, edge);
        add(bottom, body(bottom.y));
        add(top, body(top.y));
        add(top + above * mesh.pixel, edge);
        if (i == 0) continue;
        for (uint32_t here = mesh.Count() - 4, last = here - 4; here < mesh.Count() - 1; here++, last++) {
            mesh.AddTriangle(last, here, here + 1);
            mesh.AddTriangle(last, here + 1, last + 1);
        }
    }
}
