#include "content/astronaut/EyeSheet.h"
#include "engine/maths/Exact.h"
#include "engine/maths/Scalar.h"
#include "engine/maths/Vector.h"
#include "engine/tasks/Parallel.h"

namespace {

// These functions return the distance of a point from a shape, negative inside. An eye is about 1 high, and
// its middle is the origin; x points away from the nose, y up.

float Oval(Vec2 p, Vec2 radii) {
    float size = Length(p / radii), steep = Length(p / (radii * radii));
    return steep < 1e-6f ? -std::min(radii.x, radii.y) : size * (size - 1) / steep;
}
float Line(Vec2 p, Vec2 from, Vec2 to, float width) {
    Vec2 way = to - from;
    return Length(p - from - way * Clamp01(Dot(p - from, way) / Dot(way, way))) - width;
}
/// An arc between two points at the height of 0, with its middle at the height `high`: a smile when `high` is
/// negative.
float Bow(Vec2 p, float half, float high, float width) {
    float radius = (half * half + high * high) / (2 * std::abs(high)), side = high > 0 ? 1.0f : -1.0f;
    Vec2 centre(0, high - side * radius), off = p - centre;
    Vec2 end(half, 0);
    bool within = std::abs(off.x) * std::abs(end.y - centre.y) <= off.y * side * half;
    return (within ? std::abs(Length(off) - radius) : Length(Vec2(std::abs(p.x), p.y) - end)) - width;
}
float Star(Vec2 p, float radius) {
    float turn = std::atan2(p.x, p.y), sector = 2 * Pi / 5;
    turn = std::abs(turn - sector * std::round(turn / sector));
    Vec2 q = Vec2(std::sin(turn), std::cos(turn)) * Length(p);
    Vec2 tip(0, radius), notch = Vec2(std::sin(sector / 2), std::cos(sector / 2)) * (radius * 0.5f),
                         edge = notch - tip;
    Vec2 out = Normalize(Vec2(-edge.y, edge.x));
    return Dot(q - tip, out) - 0.03f;
}
float Heart(Vec2 p) {
    p = Vec2(std::abs(p.x), p.y + 0.36f) / 0.78f;
    float top = Length(p - Vec2(0.25f, 0.75f)) - 0.3535f;
    float low = std::min(Length(p - Vec2(0, 1)), Length(p - Vec2(1, 1) * (0.5f * std::max(p.x + p.y, 0.0f))));
    return (p.x + p.y > 1 ? top : low * (p.x > p.y ? 1.0f : -1.0f)) * 0.78f - 0.02f;
}
float Spiral(Vec2 p) {
    constexpr float Gap = 0.2f; // distance between two turns
    float radius = Length(p), turn = std::atan2(p.y, p.x) / (2 * Pi);
    float off = radius / Gap - turn;
    return std::max(std::abs(off - std::round(off)) * Gap - 0.052f, radius - 0.44f);
}
constexpr Vec2 Plain{0.235f, 0.43f};

/// One eye of a style. `outer` is 1 for the wearer's right eye, −1 for their left one.
float Eye(int style, Vec2 p, float outer) {
    auto wink = [&] { return Bow(p - Vec2(0, -0.08f), 0.34f, 0.2f, 0.075f); };
    switch (style) {
    case 1:
        return Bow(p - Vec2(0, -0.14f), 0.34f, 0.32f, 0.085f); // happy
    case 2:
        return Bow(p - Vec2(0, 0.06f), 0.34f, -0.24f, 0.075f); // content
    case 3:
        return std::max(Oval(p, {0.27f, 0.38f}),
                        Dot(p - Vec2(0, 0.14f), Normalize(Vec2(-0.42f, 1)))); // determined
    case 4:
        return std::max(Length(p) - 0.46f, 0.13f - Length(p - Vec2(outer * -0.13f, 0.15f))); // wide awake
    case 5:
        return std::max(Oval(p, {0.3f, 0.36f}), p.y + 0.02f); // sleepy
    case 6:
        return outer > 0 ? wink() : Oval(p, Plain);
    case 7:
        return outer < 0 ? wink() : Oval(p, Plain);
    case 8:
        return outer > 0 ? Oval(p - Vec2(0, 0.07f), {0.3f, 0.46f})
                         : Oval(p - Vec2(0, -0.07f), {0.2f, 0.3f}); // curious
    case 9:
        return Star(p, 0.42f);
    case 10:
        return Heart(p);
    case 11:
        return std::max(Oval(p - Vec2(outer * 0.06f, 0.1f), {0.25f, 0.34f}), p.y - 0.02f) <
                       Line(p, {-0.36f, 0.08f}, {0.36f, 0.08f}, 0.05f)
                   ? std::max(Oval(p - Vec2(outer * 0.06f, 0.1f), {0.25f, 0.34f}), p.y - 0.02f)
                   : Line(p, {-0.36f, 0.08f}, {0.36f, 0.08f}, 0.05f); // unimpressed
    case 12:
        return Length(p) - 0.15f;
    case 13:
        return Spiral({p.x * outer, p.y});
    case 14: // cheeky: squeezed shut on one side
        return outer > 0 ? std::min(Line(p, {0.26f, 0.26f}, {-0.2f, 0}, 0.075f),
                                    Line(p, {0.26f, -0.26f}, {-0.2f, 0}, 0.075f))
                         : Oval(p, Plain);
    case 15:
        return std::min(Line(p, {-0.27f, -0.27f}, {0.27f, 0.27f}, 0.075f),
                        Line(p, {-0.27f, 0.27f}, {0.27f, -0.27f}, 0.075f));
    default:
        return Oval(p, Plain);
    }
}

} // namespace

std::vector<uint8_t> PaintEyeSheet() {
    constexpr int Cell = EyeSheetSize / 4;
    // Both in widths of a cell: the eye's height, and the distance from the nose to the eye's middle
    constexpr float EyeHeight = 0.4f, Apart = 0.235f;
    constexpr float Soft = 5.0f / Cell / EyeHeight; // width of the blurred edge, in heights of an eye
    std::vector<uint8_t> texels(size_t(EyeSheetSize) * EyeSheetSize * 4, 255);
    ParallelFor(
        EyeSheetSize,
        [&](size_t y) {
            for (size_t x = 0; x < EyeSheetSize; x++) {
                int style = int(x) / Cell + 4 * (3 - int(y) / Cell);
                Vec2 p = (Vec2(float(int(x) % Cell), float(int(y) % Cell)) + 0.5f) / float(Cell) - 0.5f;
                float outer = p.x < 0 ? 1 : -1; // seen from the front, the right eye is on the left
                Vec2 inEye((std::abs(p.x) - Apart) / EyeHeight, p.y / EyeHeight);
                float alpha = Clamp01(0.5f - Eye(style, inEye, outer) / Soft);
                texels[(y * EyeSheetSize + x) * 4 + 3] = uint8_t(alpha * 255 + 0.5f);
            }
        },
        8);
    return texels;
}
