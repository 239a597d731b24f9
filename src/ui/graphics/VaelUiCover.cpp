#include "ui/graphics/VaelUiCover.h"
#include "engine/core/Time.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "services/audio/VaelRadioCatalog.h"
#include "ui/graphics/VaelUiDraw.h"

namespace {

constexpr int Stars = 14, Rings = 3, Craters = 5;
constexpr float LightSize = 0.12f; // radius; all lengths are shares of the picture's shorter side
constexpr float MoonSize = 1.38f, MoonDepth = 1.05f; // radius, and distance of its centre below the picture

Colour Mixed(const Colour& a, const Colour& b, float share) { return a * (1 - share) + b * share; }

} // namespace

void VaelUiCover::Show(const VaelRadioTrack& track) {
    int32_t newSeed = VaelRadioCatalog::Hash(track.id);
    if (sky == track.sky && glow == track.glow && seed == newSeed) return;
    sky = track.sky;
    glow = track.glow;
    seed = newSeed;
    Redraw();
}

void VaelUiCover::LateUpdate() {
    phase += Time::UnscaledDelta() * (0.35f + 0.6f * beat);
    phase -= std::floor(phase);
    Redraw();
}

// Random numbers must be drawn in this order, or every track would get another picture.
void VaelUiCover::Fill(GraphicMesh& mesh) {
    engine::Rect rect = Rect();
    Vec2 low(rect.x, rect.y), size(rect.width, rect.height);
    float unit = std::min(size.x, size.y), alpha = GetColour().a;
    auto faded = [&](const Colour& colour) { return colour.WithAlpha(colour.a * alpha); };
    VaelUiDraw::Box(mesh, low, low + size, faded((sky * 1.25f).WithAlpha(1)),
                    faded((sky * 0.45f).WithAlpha(1)));

    SeededRandom random(seed);
    for (int i = 0; i < Stars; i++) {
        float x = random.NextFloat(), y = 0.45f + 0.55f * random.NextFloat();
        float radius = unit * (0.004f + 0.006f * random.NextFloat()),
              light = 0.55f + 0.4f * random.NextFloat();
        VaelUiDraw::Disc(mesh, low + size * Vec2(x, y), radius, faded({1, 1, 1, light}));
    }

    Vec2 middle = low + size / 2.0f + unit * Vec2(0.38f * (random.NextFloat() - 0.5f), 0.17f);
    for (int i = 0; i < Rings; i++) {
        float age = float(i) / Rings + phase;
        age -= std::floor(age);
        VaelUiDraw::Arc(mesh, middle, unit * LightSize * (1.25f + 1.9f * age), unit * 0.012f, 0, 360,
                        faded(glow.WithAlpha(glow.a * (1 - age) * (0.55f + 0.4f * beat))), false);
    }
    VaelUiDraw::Disc(mesh, middle, unit * LightSize, faded(Mixed(glow, {1, 1, 1, 1}, 0.35f)),
                     faded((glow * 0.75f).WithAlpha(1)));

    Vec2 moon(low.x + size.x / 2, low.y - MoonDepth * unit);
    VaelUiDraw::Disc(mesh, moon, MoonSize * unit, faded({0.72f, 0.75f, 0.82f, 1}),
                     faded({0.42f, 0.46f, 0.56f, 1}));
    for (int i = 0; i < Craters; i++) {
        float angle = (random.NextFloat() - 0.5f) * 38 * Pi / 180;
        float away = unit * (MoonSize - 0.04f - 0.12f * random.NextFloat());
        float radius = unit * (0.02f + 0.03f * random.NextFloat());
        VaelUiDraw::Disc(mesh, moon + away * Vec2(std::sin(angle), std::cos(angle)), radius,
                         faded({0.5f, 0.53f, 0.62f, 1}));
    }
}
