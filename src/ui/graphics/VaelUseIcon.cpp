#include "ui/graphics/VaelUseIcon.h"
#include "engine/graphics/Texture.h"
#include "engine/maths/Scalar.h"
#include "ui/theme/VaelUiTheme.h"

#include <algorithm>

namespace {

constexpr int Size = 128;
// Shares of the picture's width: the radius of the ring round the disc, and the margin round the strokes'
// square.
constexpr float RingRadius = 0.465f, Inset = 0.14f;

float ToLine(Vec2 point, Vec2 from, Vec2 to) {
    Vec2 way = to - from;
    return Distance(point, from + way * Clamp01(Dot(point - from, way) / std::max(Dot(way, way), 1e-9f)));
}

} // namespace

std::shared_ptr<engine::Texture> VaelUseIcon::Texture() {
    static auto painted = Paint("Touch Use - shared lightning", Strokes, VaelUiTheme::Current().hudHighlight);
    return painted;
}

std::shared_ptr<engine::Texture> VaelUseIcon::Paint(std::string name, std::span<const Stroke> strokes,
                                                    const Colour& line, float halfWidth) {
    const Colour& disc = VaelUiTheme::Current().hudPanel;
    std::vector<std::byte> pixels;
    pixels.reserve(size_t(Size * Size * 4));
    for (int i = 0; i < Size * Size; i++) {
        Vec2 place = (Vec2(i % Size, i / Size) + 0.5f) / float(Size);
        float fromMiddle = Distance(place, Vec2(0.5f)), away = std::abs(fromMiddle - RingRadius);
        for (const Stroke& stroke : strokes)
            away = std::min(away, ToLine(place, stroke[0] * (1 - 2 * Inset) + Inset,
                                         stroke[1] * (1 - 2 * Inset) + Inset));
        Colour base = fromMiddle < RingRadius ? disc : Colour(0, 0, 0, 0);
        Colour colour = Lerp(base, line, Clamp01((halfWidth - away) * Size));
        for (float channel : {colour.r, colour.g, colour.b, colour.a})
            pixels.push_back(std::byte(std::lround(Clamp01(channel) * 255)));
    }
    TextureInfo info{.width = Size, .height = Size, .format = TextureFormat::Colour};
    return std::make_shared<engine::Texture>(std::move(name), info, pixels);
}
