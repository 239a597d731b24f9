#include "content/interface/Flags.h"
#include "engine/resources/Resources.h"
#include "ui/workshop/SpritePainter.h"

#include <initializer_list>

// Small flags, 40 × 30 units, as simple as possible while still recognisable. Points are measured from the
// lower left corner.
namespace {

constexpr Vec2 Size{40, 30}, Middle{20, 15};
constexpr Colour White, Red = Colour::Bytes(206, 32, 41), Blue = Colour::Bytes(0, 56, 147),
                        Yellow = Colour::Bytes(255, 205, 0), Green = Colour::Bytes(0, 122, 61),
                        Black = Colour::Bytes(20, 20, 20);

struct Stripe {
    float share;
    Colour colour;
};
Colour Striped(float at, std::initializer_list<Stripe> stripes) {
    for (const Stripe& stripe : stripes) {
        if (at < stripe.share) return stripe.colour;
        at -= stripe.share;
    }
    return (stripes.end() - 1)->colour;
}
Colour Upright(Vec2 p, std::initializer_list<Stripe> fromLeft) { return Striped(p.x / Size.x, fromLeft); }
Colour Level(Vec2 p, std::initializer_list<Stripe> fromTop) { return Striped(1 - p.y / Size.y, fromTop); }

/// Lays a shape on top; `distance` is how far the point is outside its edge.
Colour Put(Colour below, float distance, Colour colour) {
    return Lerp(below, colour, SpritePainter::Cover(distance));
}
float Disc(Vec2 p, Vec2 middle, float radius) { return Distance(p, middle) - radius; }
float Bar(Vec2 p, Vec2 from, Vec2 to, float width) {
    Vec2 way = to - from;
    float along = Clamp01(Dot(p - from, way) / Dot(way, way));
    return Distance(p, from + way * along) - width / 2;
}
float Star(Vec2 p, Vec2 middle, float radius) {
    Vec2 from = p - middle;
    float fifth = 2 * Pi / 5, angle = std::atan2(from.x, from.y);
    angle = std::abs(angle - fifth * std::round(angle / fifth));
    Vec2 folded = Length(from) * Vec2(std::sin(angle), std::cos(angle)); // mirrored into one half of one ray
    Vec2 tip(0, radius), notch = 0.4f * radius * Vec2(std::sin(fifth / 2), std::cos(fifth / 2));
    Vec2 edge = Normalize(notch - tip);
    return Dot(folded - tip, Vec2(-edge.y, edge.x));
}

Colour Nordic(Vec2 p, Colour ground, Colour cross, float width) {
    float far = std::min(std::abs(p.x - 14.5f), std::abs(p.y - Middle.y));
    return Put(ground, far - width / 2, cross);
}

Colour Britain(Vec2 p) {
    Colour colour = Blue;
    for (float width : {7.0f, 2.6f}) {
        for (Vec2 corner : {Vec2(0), Vec2(0, Size.y)})
            colour = Put(colour, Bar(p, corner, Size - corner, width), width > 3 ? White : Red);
    }
    float cross = std::min(std::abs(p.x - Middle.x), std::abs(p.y - Middle.y));
    return Put(Put(colour, cross - 5, White), cross - 3, Red);
}

Colour Brazil(Vec2 p) {
    Vec2 from = glm::abs(p - Middle) / Vec2(17, 12);
    Colour colour = Put(Green, (from.x + from.y - 1) * 9, Yellow);
    return Put(colour, Disc(p, Middle, 6), Blue);
}

Colour Korea(Vec2 p) {
    Colour colour =
        Put(White, Disc(p, Middle, 7), p.y > Middle.y + (p.x < Middle.x ? -1.5f : 1.5f) ? Red : Blue);
    for (Vec2 side : {Vec2(-1, 1), Vec2(1, 1), Vec2(-1, -1), Vec2(1, -1)}) {
        for (float row : {-1.8f, 0.0f, 1.8f}) {
            Vec2 at = Middle + side * Vec2(12.5f, 9) + Normalize(side * Vec2(3, 2)) * row;
            Vec2 along = Normalize(Vec2(-side.y * 2, side.x * 3)) * 2.2f;
            colour = Put(colour, Bar(p, at - along, at + along, 1), Black);
        }
    }
    return colour;
}

Colour China(Vec2 p) {
    Colour colour = Put(Red, Star(p, {9, 20.5f}, 5), Yellow);
    for (Vec2 at : {Vec2(17, 26), Vec2(20, 22.5f), Vec2(20, 18), Vec2(17, 14.5f)})
        colour = Put(colour, Star(p, at, 1.8f), Yellow);
    return colour;
}

Colour Taiwan(Vec2 p) {
    Colour colour = Put(Red, std::max(p.x - 20, 15 - p.y), Blue);
    Vec2 from = p - Vec2(10, 22.5f);
    float rays = 3.6f + 2 * std::abs(std::sin(6 * std::atan2(from.y, from.x)));
    return Put(Put(colour, Length(from) - rays, White), std::abs(Length(from) - 3.3f) - 0.25f, Blue);
}

Colour Turkey(Vec2 p) {
    float crescent = std::max(Disc(p, {15, 15}, 7.5f), -Disc(p, {17, 15}, 6));
    return Put(Put(Red, crescent, White), Star(p, {24.5f, 15}, 3.6f), White);
}

struct Flag {
    const char* code;
    Colour (*colourAt)(Vec2 p);
};
constexpr float Third = 1 / 3.0f;
constexpr Flag Flags[] = {
    {"english", Britain},
    {"french",
     [](Vec2 p) {
         return Upright(p, {{Third, Blue}, {Third, White}, {Third, Red}});
     }},
    {"italian",
     [](Vec2 p) {
         return Upright(p, {{Third, Green}, {Third, White}, {Third, Red}});
     }},
    {"german",
     [](Vec2 p) {
         return Level(p, {{Third, Black}, {Third, Red}, {Third, Yellow}});
     }},
    {"spanish",
     [](Vec2 p) {
         return Level(p, {{0.25f, Red}, {0.5f, Yellow}, {0.25f, Red}});
     }},
    {"latam",
     [](Vec2 p) {
         constexpr Colour Eagle = Colour::Bytes(142, 96, 48);
         return Put(Upright(p, {{Third, Green}, {Third, White}, {Third, Red}}), Disc(p, Middle, 3.4f), Eagle);
     }},
    {"brazilian", Brazil},
    {"portuguese",
     [](Vec2 p) {
         Colour ground = Upright(p, {{0.4f, Green}, {0.6f, Red}});
         return Put(Put(ground, Disc(p, {16, 15}, 5.5f), Yellow), Disc(p, {16, 15}, 3), Red);
     }},
    {"polish",
     [](Vec2 p) {
         return Level(p, {{0.5f, White}, {0.5f, Red}});
     }},
    {"russian",
     [](Vec2 p) {
         return Level(p, {{Third, White}, {Third, Blue}, {Third, Red}});
     }},
    {"japanese", [](Vec2 p) { return Put(White, Disc(p, Middle, 8.5f), Red); }},
    {"koreana", Korea},
    {"schinese", China},
    {"tchinese", Taiwan},
    {"danish", [](Vec2 p) { return Nordic(p, Red, White, 4.6f); }},
    {"finnish", [](Vec2 p) { return Nordic(p, White, Blue, 7); }},
    {"norwegian",
     [](Vec2 p) {
         float cross = std::min(std::abs(p.x - 14.5f), std::abs(p.y - Middle.y));
         return Put(Nordic(p, Red, White, 7), cross - 1.7f, Blue);
     }},
    {"swedish", [](Vec2 p) { return Nordic(p, Blue, Yellow, 5.5f); }},
    {"turkish", Turkey},
};

Colour Globe(Vec2 p) {
    constexpr float Radius = 12.5f, Line = 0.9f;
    Vec2 from = p - Middle;
    float far = Length(from), rim = std::abs(far - Radius);
    float bow = std::abs(from.x) - 5.6f * std::sqrt(std::max(1 - from.y * from.y / (Radius * Radius), 0.0f));
    float lines =
        std::min({std::abs(from.x), std::abs(from.y), std::abs(bow), std::abs(std::abs(from.y) - 6.5f)});
    return White.WithAlpha(std::max(SpritePainter::Cover(rim - Line),
                                    SpritePainter::Cover(std::max(lines - 0.6f, far - Radius))));
}

template <size_t I> Colour Painted(Vec2 p) {
    constexpr float Corner = 4;
    return Flags[I].colourAt(p).WithAlpha(
        SpritePainter::Cover(SpritePainter::Box(p, Middle, Middle, Corner)));
}

template <size_t... I> void RegisterAll(std::index_sequence<I...>) {
    (Resources::Register<Sprite>(
         std::string("Vael/UI/Flags/") + Flags[I].code,
         [] { return SpritePainter::Make(Flags[I].code, Size, Vec4(0), Painted<I>); }),
     ...);
}

} // namespace

void RegisterFlags() {
    RegisterAll(std::make_index_sequence<std::size(Flags)>());
    Resources::Register<Sprite>("Vael/UI/IconGlobe",
                                [] { return SpritePainter::Make("globe", Size, Vec4(0), Globe); });
}
