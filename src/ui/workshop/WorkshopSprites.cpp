// The sprites of the workshop kit, each as a function that returns the colour of a point.
#include "engine/core/Log.h"
#include "ui/theme/VaelUiTheme.h"
#include "ui/workshop/SpritePainter.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <map>

namespace {

using Kit = VaelWorkshopKit;
constexpr auto Box = SpritePainter::Box;
constexpr auto Cover = SpritePainter::Cover;

constexpr Colour White{};
constexpr Colour DarkOrange = Colour::Bytes(156, 62, 11), LightOrange = Colour::Bytes(255, 138, 61);

Colour Lighter(Colour colour, float share) { return Lerp(colour, White, share); }
Colour Darker(Colour colour, float share) { return Lerp(colour, {0, 0, 0, 1}, share); }

// Surfaces and small parts

Colour Solid(Vec2) { return White; }
Colour Inset(Vec2 p) { return Kit::Deep().WithAlpha(Cover(Box(p, Vec2(24), Vec2(24), 10))); }
Colour Pill(Vec2 p) { return White.WithAlpha(Cover(Box(p, Vec2(12), Vec2(12), 12))); }
Colour Chip(Vec2 p) { return White.WithAlpha(Cover(Box(p, Vec2(16), Vec2(16), 9))); }
Colour Ring(Vec2 p) {
    float edge = Box(p, Vec2(24), Vec2(24), 14);
    return White.WithAlpha(Clamp01(Cover(edge) - Cover(edge + 3)));
}
Colour Light(Vec2 p) { return White.WithAlpha(Smoothstep(1 - Distance(p, Vec2(32)) / 32)); }
Colour PegHole(Vec2 p) { return {0.02f, 0.025f, 0.03f, 0.75f * Cover(Distance(p, Vec2(15)) - 2.6f)}; }

Colour Plate(Vec2 p) {
    float edge = Box(p, Vec2(48), Vec2(48), 16), fromTop = 96 - p.y;
    Colour face = Lerp(Kit::PlateBottom(), Kit::PlateTop(), p.y / 96);
    if (fromTop > 3 && fromTop < 6.5f) face = Lighter(face, 0.12f);
    if (p.y > 3 && p.y < 8) face = Darker(face, 0.32f);
    return Lerp(Kit::Deep(), face, -edge - 2.2f).WithAlpha(Cover(edge));
}

Colour Screw(Vec2 p) {
    Vec2 away = p - 8.0f;
    float r = Length(away), slot = std::abs(away.x - away.y) / std::sqrt(2.0f);
    Colour face = Lerp(Colour::Bytes(170, 178, 189), Colour::Bytes(118, 126, 137), (16 - p.y) / 16);
    Colour rim = Colour::Bytes(84, 90, 100);
    Colour colour = Lerp(face, Colour::Bytes(52, 56, 64), Cover(slot - 1.1f));
    return Lerp(rim, colour, Cover(r - 4.6f)).WithAlpha(Cover(r - 6));
}

Colour Tab(Vec2 p) {
    float body = Cover(Box(p, {32, 11}, {24, 21}, 10)), flare = 0;
    // At the bottom, the tab's sides curve outwards into the edge on which it stands.
    bool beside = p.x < 8 || p.x > 56;
    if (p.y < 8 && beside) flare = Cover(8 - Distance({p.x < 8 ? p.x : 64 - p.x, p.y}, {0, 8}));
    return White.WithAlpha(std::max(body, flare));
}
Colour TabBack(Vec2 p) { return White.WithAlpha(p.y < 2 ? 0 : Cover(Box(p, {32, 12}, {24, 17}, 9))); }

Colour ShelfBoard(Vec2 p) {
    Colour top = Lerp(Kit::Orange(), Colour::Bytes(255, 150, 80), (p.y - 12) / 3);
    return (p.y < 5 ? DarkOrange : top).WithAlpha(Cover(Box(p, {16, 8}, {16, 8}, 3)));
}

Colour Knob(Vec2 p) {
    float r = Distance(p, Vec2(16));
    Colour face = Lerp(Colour::Bytes(214, 206, 192), Kit::Cream(), p.y / 32);
    if (p.y > 21 && p.y < 25) face = Lighter(face, 0.35f);
    return Lerp(Colour::Bytes(120, 112, 100), face, Cover(r - 11.5f)).WithAlpha(Cover(r - 14));
}

/// A band of slanted stripes that repeats every 24 units; its lower corners are round.
Colour Stripes(Vec2 p) {
    float phase = FloorMod(p.x + p.y, 24.0f);
    float orange = Cover(std::abs(phase - 6) - 6) + Cover(24 - phase);
    float edge = Box(p, {36, 12}, {36, 12}, p.y < 6 ? 6 : 0);
    return Lerp(Colour::Bytes(30, 33, 39), Kit::Orange(), orange).WithAlpha(Cover(edge));
}

// The display over the game

Colour HudBox(Vec2 p, Colour line, float width) {
    float edge = Box(p, Vec2(16), Vec2(16), 9), outer = Cover(edge);
    return SpritePainter::Over(line, line.a * Clamp01(outer - Cover(edge + width)), Kit::HudDark(),
                               0.5f * outer);
}
Colour HudContainer(Vec2 p) { return HudBox(p, Kit::HudLine(), 2); }
Colour HudContainerFull(Vec2 p) { return HudBox(p, Kit::Red(), 3); }

Colour HudRing(Vec2 p, Colour line, float width, float fill) {
    float edge = Distance(p, Vec2(64)) - 63, outer = Cover(edge);
    return SpritePainter::Over(line, line.a * Clamp01(outer - Cover(edge + width)), Kit::HudDark(),
                               outer * fill);
}
Colour HudSlot(Vec2 p) { return HudRing(p, Kit::HudLine(), 2.7f, 0.35f); }
Colour HudSlotChosen(Vec2 p) { return HudRing(p, Kit::Orange(), 4, 0.55f); }

Colour Spinner(Vec2 p) {
    Vec2 away = p - 24.0f;
    float turn = FloorMod(std::atan2(away.y, away.x) / (2 * Pi), 1.0f);
    return White.WithAlpha(Cover(std::abs(Length(away) - 19) - 2.5f) * Smoothstep((turn - 0.2f) / 0.8f));
}

Colour Gauge(Vec2 p) {
    float r = Distance(p, Vec2(64));
    float shadow = p.y > 64 ? 0.7f * Clamp01((p.y - 64) / 40) * Clamp01((r - 38) / 11.5f) : 0;
    Colour face = Lerp(Kit::Deep(), Colour::Bytes(10, 12, 15), shadow);
    face = Lerp(Kit::PlateTop(), face, Cover(r - 49.5f));
    return Lerp(Colour::Bytes(12, 14, 17), face, Cover(r - 51.5f)).WithAlpha(Cover(r - 61.5f));
}

// Buttons and key caps: a face, and below it the visible side

struct KeyLook {
    Colour top, bottom, side;
    float lip;
};
Colour PressedKey(Vec2 p, const KeyLook& look) {
    float half = (72 - look.lip) / 2, fromTop = 72 - p.y;
    float face = Box(p, {32, look.lip + half}, {32, half}, 14), side = Box(p, {32, half}, {32, half}, 14);
    Colour colour = Lerp(look.bottom, look.top, (p.y - look.lip) / (72 - look.lip));
    if (fromTop > 2 && fromTop < 5.5f) colour = Lighter(colour, 0.28f);
    return Lerp(look.side, colour, Cover(face)).WithAlpha(std::max(Cover(face), Cover(side)));
}
Colour Key(Vec2 p) {
    return PressedKey(p,
                      {Colour::Bytes(74, 81, 92), Colour::Bytes(53, 59, 68), Colour::Bytes(13, 15, 18), 4});
}
Colour OrangeKey(Vec2 p) { return PressedKey(p, {LightOrange, Kit::Orange(), DarkOrange, 8}); }
Colour DimKey(Vec2 p) {
    return PressedKey(p,
                      {Colour::Bytes(60, 66, 75), Colour::Bytes(48, 53, 61), Colour::Bytes(21, 24, 28), 4});
}

// Round slots

Colour Slot(Vec2 p, Colour top, Colour bottom, Colour lip) {
    float r = Distance(p, Vec2(64)), rise = p.y - 64;
    float shadow = 0.75f * Clamp01(rise / 48) * Clamp01((r - 36) / 14);
    Colour well = Lerp(Kit::Deep(), Colour::Bytes(10, 12, 15), shadow);
    Colour collar = Lerp(bottom, top, p.y / 128);
    if (rise > 0 && r < 53) collar = Lighter(collar, 0.18f * Clamp01(rise / 40));
    if (rise < 0 && r > 58.5f) collar = Lerp(collar, lip, -rise / 30);
    if (r > 60.5f) collar = Lerp(collar, lip, 0.6f);
    return Lerp(collar, Lerp(lip, well, 50.5f - r), Cover(r - 50)).WithAlpha(Cover(r - 62));
}
Colour PlainSlot(Vec2 p) { return Slot(p, Kit::PlateTop(), Kit::PlateBottom(), Colour::Bytes(20, 22, 26)); }
Colour ChosenSlot(Vec2 p) { return Slot(p, LightOrange, Kit::Orange(), DarkOrange); }

// Price tags: with a pointed left end and an eyelet

bool InsideTag(Vec2 p) {
    if (p.x < 1 || p.y < 0 || p.y > 40) return false;
    if (p.x < 17) return std::abs(p.y - 20) <= (p.x - 1) * 1.25f;
    return p.x < 100 || Box(p, {64.5f, 20}, {47.5f, 20}, 6) <= 0;
}
Colour PriceTag(Vec2 p, Colour body, Colour side, Colour eyelet) {
    // Four samples in each texel smooth the slanted edges.
    float inside = 0, onSide = 0;
    constexpr float Aside = 0.25f / SpritePainter::TexelsPerUnit;
    for (Vec2 look : {Vec2(-Aside, -Aside), Vec2(Aside, -Aside), Vec2(-Aside, Aside), Vec2(Aside, Aside)}) {
        if (!InsideTag(p + look)) continue;
        inside += 0.25f;
        if (!InsideTag(p + look - Vec2(0, 4))) onSide += 0.25f;
    }
    float r = Distance(p, {24, 20});
    Colour colour = Lerp(body, side, inside > 0 ? 0.6f * onSide / inside : 0);
    return Lerp(colour, eyelet, Cover(r - 6.4f)).WithAlpha(inside * Cover(4.2f - r));
}
Colour CreamTag(Vec2 p) { return PriceTag(p, Kit::Cream(), Colour::Bytes(196, 186, 170), Kit::Orange()); }
Colour GreenTag(Vec2 p) {
    return PriceTag(p, Colour::Bytes(46, 150, 86), Colour::Bytes(27, 98, 54), Kit::Cream());
}
Colour RedTag(Vec2 p) {
    return PriceTag(p, Colour::Bytes(204, 62, 44), Colour::Bytes(136, 34, 22), Kit::Cream());
}

struct Recipe {
    std::string_view key;
    Vec2 size;
    Vec4 border; // left, bottom, right, top: these keep their size when the sprite is stretched
    SpritePainter::Painter paint;
};
constexpr Recipe Recipes[] = {
    {"solid", {4, 4}, Vec4(0), Solid},
    {"plate", {96, 96}, Vec4(32), Plate},
    {"screw", {16, 16}, Vec4(0), Screw},
    {"inset", {48, 48}, Vec4(16), Inset},
    {"tab", {64, 32}, {18, 0, 18, 0}, Tab},
    {"tab back", {64, 32}, {18, 0, 18, 0}, TabBack},
    {"light", {64, 64}, Vec4(0), Light},
    {"pegboard", {30, 30}, Vec4(0), PegHole},
    {"board", {32, 16}, Vec4(6), ShelfBoard},
    {"pill", {24, 24}, Vec4(12), Pill},
    {"knob", {32, 32}, Vec4(0), Knob},
    {"stripes", {72, 12}, {12, 0, 12, 0}, Stripes},
    {"hud container", {32, 32}, Vec4(12), HudContainer},
    {"hud container full", {32, 32}, Vec4(12), HudContainerFull},
    {"hud spinner", {48, 48}, Vec4(0), Spinner},
    {"gauge", {128, 128}, Vec4(0), Gauge},
    {"chip", {32, 32}, Vec4(12), Chip},
    {"ring", {48, 48}, Vec4(18), Ring},
    {"key", {64, 72}, {22, 26, 22, 22}, Key},
    {"orange", {64, 72}, {22, 30, 22, 22}, OrangeKey},
    {"dim", {64, 72}, {22, 26, 22, 22}, DimKey},
    {"slot", {128, 128}, Vec4(0), PlainSlot},
    {"slot chosen", {128, 128}, Vec4(0), ChosenSlot},
    {"hud slot", {128, 128}, Vec4(0), HudSlot},
    {"hud slot chosen", {128, 128}, Vec4(0), HudSlotChosen},
    {"tag", {112, 40}, {34, 0, 12, 0}, CreamTag},
    {"tag green", {112, 40}, {34, 0, 12, 0}, GreenTag},
    {"tag red", {112, 40}, {34, 0, 12, 0}, RedTag},
};

} // namespace

std::shared_ptr<const Sprite> VaelWorkshopKit::Sprite(std::string_view key) {
    // Each sprite is painted only once, because sprites never give back their space in the shared texture.
    static std::map<std::string, std::shared_ptr<const engine::Sprite>, std::less<>> sprites;
    if (auto found = sprites.find(key); found != sprites.end()) return found->second;
    auto sprite = VaelUiTheme::Current().WorkshopSprite(key);
    for (const Recipe& recipe : Recipes) {
        if (!sprite && recipe.key == key)
            sprite =
                SpritePainter::Make(Format("Workshop {}", key), recipe.size, recipe.border, recipe.paint);
    }
    if (sprite) sprites.emplace(key, sprite);
    return sprite;
}

void VaelWorkshopKit::PaintSprites() {
    for (const Recipe& recipe : Recipes) Sprite(recipe.key);
}
