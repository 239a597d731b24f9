#include "screens/leisure/BoardScreenIcons.h"
#include "ui/workshop/SpritePainter.h"

#include <array>

namespace {

constexpr float IconSize = 36, RoundSize = 64; // canvas units
constexpr Colour White{};

/// Converts a point of an icon to the grid of 96 units that the shapes use, with its origin in the middle.
Vec2 OnGrid(Vec2 p) { return (p / IconSize - 0.5f) * 96.0f; }
Vec2 Slanted(Vec2 p) { return Vec2(p.y + p.x, p.y - p.x) * 0.70711f; }
Colour Inside(float distance) { return White.WithAlpha(SpritePainter::Cover(distance * IconSize / 96)); }
float Box(Vec2 p, Vec2 half, float radius) { return SpritePainter::Box(p, Vec2(0), half, radius); }

Colour Marker(Vec2 point) {
    Vec2 p = Slanted(OnGrid(point));
    float body = Box(p - Vec2(12, 0), {18, 11}, 4);
    float along = Clamp01((p.x + 26) / 20);
    float tip = std::max({std::abs(p.y) - Lerp(2.5f, 10.0f, along), -26 - p.x, p.x + 6});
    float groove = std::abs(p.x - 20) - 1.6f;
    return Inside(std::max(std::min(body, tip), -groove));
}
Colour Line(Vec2 point) {
    Vec2 p = Slanted(OnGrid(point));
    return Inside(Distance(p, {Clamp(p.x, -33.9f, 33.9f), 0}) - 4.5f);
}
Colour Square(Vec2 point) { return Inside(std::abs(Box(OnGrid(point), Vec2(24), 6)) - 4); }
Colour Circle(Vec2 point) { return Inside(std::abs(Length(OnGrid(point)) - 25) - 4); }
Colour Eraser(Vec2 point) {
    Vec2 p = Slanted(OnGrid(point));
    float block = Box(p, {24, 13}, 5);
    return Inside(std::min(std::abs(block) - 3.5f, std::max(block, p.x + 6)));
}

Colour Disc(Vec2 p) {
    return White.WithAlpha(SpritePainter::Cover(Distance(p, Vec2(RoundSize / 2)) - 31.75f));
}
Colour Ring(Vec2 p) {
    float away = Distance(p, Vec2(RoundSize / 2)) * 2;
    float light = Clamp01(1 - std::abs(away - 60) / 2.2f), dark = Clamp01(1 - std::abs(away - 57) * 0.5f);
    return (light > dark ? White : Colour(0, 0, 0, 1)).WithAlpha(std::max(light, 0.7f * dark));
}

} // namespace

const board_icon::Sprite& board_icon::Disc() {
    static const Sprite sprite = SpritePainter::Make("Board disc", Vec2(RoundSize), Vec4(0), ::Disc);
    return sprite;
}

const board_icon::Sprite& board_icon::Ring() {
    static const Sprite sprite = SpritePainter::Make("Board ring", Vec2(RoundSize), Vec4(0), ::Ring);
    return sprite;
}

const board_icon::Sprite& board_icon::Tool(int tool) {
    static const std::array<Sprite, 5> sprites = [] {
        std::array<Sprite, 5> made;
        constexpr SpritePainter::Painter Painters[] = {Marker, Line, Square, Circle, Eraser};
        for (size_t i = 0; i < made.size(); i++)
            made[i] = SpritePainter::Make("Board tool", Vec2(IconSize), Vec4(0), Painters[i]);
        return made;
    }();
    return sprites[size_t(tool)];
}
