#include "content/models/onboarding/Onboarding.h"
#include "content/prompts/Drawing.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"

// Pictures of things that lie on the field manual's pages or are drawn on them. Most of the white ones are
// tinted where they are shown.

namespace {

/// How far a hand strays from its line, −1 to 1: smooth and repeatable.
float Wobble(float along, float seed) {
    return 0.5f * std::sin(along * 1.7f + seed) + 0.3f * std::sin(along * 3.1f + seed * 2.3f) +
           0.2f * std::sin(along * 6.7f + seed * 4.1f);
}

/// A stroke of a pen, thinner at its end.
void Stroke(Drawing& on, std::initializer_list<Vec2> points, float width) {
    std::vector<Vec2> line(points);
    on.Fill(
        [&](Vec2 p) {
            float nearest = 1e9f;
            for (size_t i = 0; i + 1 < line.size(); i++) {
                float thin = width * (1 - 0.35f * float(i) / float(line.size()));
                nearest = std::min(nearest, Line(p, line[i], line[i + 1], thin));
            }
            return nearest + 0.8f * Wobble(p.x * 0.13f + p.y * 0.11f, 2);
        },
        Colour());
}

Picture SoftShadow() {
    Picture shadow(128, 128);
    for (int y = 0; y < 128; y++) {
        for (int x = 0; x < 128; x++) {
            float outside = Box(Vec2(float(x), float(y)) + 0.5f, Vec2(22), Vec2(106), 8);
            shadow.Set(x, y, Colour().WithAlpha(1 - Smoothstep(-12, 20, outside)));
        }
    }
    return shadow;
}

Picture Tape() {
    Drawing tape(170, 56);
    auto strip = [](Vec2 p) { // torn off at both ends
        float tooth = 3 * std::abs(std::fmod(p.y * 0.18f, 2.0f) - 1);
        return std::max({4 + tooth - p.x, p.x - 166 + tooth, 3 - p.y, p.y - 53});
    };
    tape.Fill(strip, Colour().WithAlpha(0.92f));
    for (float y : {11.0f, 24.0f, 41.0f}) // creases along the strip
        tape.Fill(
            [&](Vec2 p) {
                return std::max(strip(p) + 6, Line(p, {0, y}, {170, y + 6}, 1.5f));
            },
            Colour(0.82f, 0.82f, 0.82f, 0.35f));
    return tape.picture;
}

Picture Sticky() {
    Picture note(128, 128);
    for (int y = 0; y < 128; y++) {
        for (int x = 0; x < 128; x++) {
            // The note's lower edge curls up and catches the light.
            float up = float(y) / 127, light = 0.93f + 0.07f * up + 0.05f * Smoothstep(0.16f, 0, up);
            note.Set(x, y, Colour(light, light, light, 1));
        }
    }
    return note;
}

Picture Stamp() {
    Drawing stamp(320, 320);
    constexpr Vec2 Middle(160);
    stamp.Fill([&](Vec2 p) { return Ring(p, Middle, 144, 9); }, Colour());
    stamp.Fill([&](Vec2 p) { return Ring(p, Middle, 128, 3); }, Colour());
    stamp.Write("LSD", Middle, 74, Colour());
    for (float y : {96.0f, 224.0f}) {
        stamp.Fill([&](Vec2 p) { return std::max(std::abs(p.y - y) - 3, std::abs(p.x - 160) - 82); },
                   Colour());
        stamp.Fill([&](Vec2 p) { return Disc(p, {160, y < 160 ? 66 : 254}, 12); }, Colour());
    }
    for (int y = 0; y < 320; y++) { // pale patches, as if the ink pad had been nearly dry
        for (int x = 0; x < 320; x++) {
            float dry =
                Wobble(float(x) * 0.09f, float(y) * 0.05f) * Wobble(float(y) * 0.21f, float(x) * 0.03f);
            Colour ink = stamp.picture.At(x, y);
            stamp.picture.Set(x, y, ink.WithAlpha(ink.a * Clamp01(0.85f + 1.6f * dry)));
        }
    }
    return stamp.picture;
}

/// The division's logo: a toothbrush in front of the moon.
Picture Logo() {
    Drawing logo(200, 320);
    constexpr Colour Navy = Colour::Bytes(27, 41, 58), Orange = Colour::Bytes(234, 117, 36),
                     Moon = Colour::Bytes(222, 217, 203);
    logo.Fill([](Vec2 p) { return Box(p, {6, 6}, {194, 314}, 60); }, Navy);
    logo.Fill([](Vec2 p) { return Disc(p, {100, 214}, 66); }, Moon);
    for (Vec3 crater : {Vec3(72, 236, 13), Vec3(124, 246, 9), Vec3(132, 196, 12), Vec3(84, 182, 7)})
        logo.Fill([&](Vec2 p) { return Disc(p, Vec2(crater), crater.z); }, Colour::Bytes(190, 184, 170));
    logo.Fill([](Vec2 p) { return Line(p, {58, 48}, {128, 218}, 17); }, Orange);
    logo.Fill([](Vec2 p) { return Line(p, {120, 199}, {140, 247}, 25); }, Colour());
    for (int i = 0; i < 5; i++) {
        Vec2 root = Lerp(Vec2(106, 214), Vec2(122, 254), float(i) / 4);
        logo.Fill([&](Vec2 p) { return Line(p, root, root + Vec2(-20, 8), 6); }, Orange);
    }
    return logo.picture;
}

/// A cycle of four arrows, drawn by hand.
Picture Loop() {
    Drawing loop(330, 330);
    for (int i = 0; i < 4; i++) {
        float from = float(i) * 90 + 22, to = from + 44;
        auto at = [](float degrees, float radius) {
            float angle = degrees * DegreesToRadians;
            return Vec2(165) + Vec2(std::sin(angle), std::cos(angle)) * radius;
        };
        loop.Fill(
            [&](Vec2 p) {
                Vec2 out = p - 165.0f;
                float angle = std::atan2(out.x, out.y) * RadiansToDegrees;
                angle += angle < 0 ? 360.0f : 0.0f;
                float beyond = std::max(from - angle, angle - to) * 2.4f;
                return std::max(std::abs(Length(out) - 140 - 2 * Wobble(angle * 0.12f, 1)) - 4, beyond);
            },
            Colour());
        Stroke(loop, {at(to - 9, 156), at(to + 3, 140), at(to - 10, 125)}, 8);
    }
    return loop.picture;
}

Picture Tick() {
    Drawing tick(76, 76);
    Stroke(tick, {{10, 38}, {28, 14}, {42, 34}, {68, 68}}, 10);
    return tick.picture;
}

/// The numbers of the chapters, from the last one at the bottom to the first one at the top. Each has a tile
/// of its own, which covers the part of a tab that sticks out of the book.
Picture TabNumbers() {
    constexpr int Chapters = 9, Width = 64, Height = 112;
    Drawing numbers(Width, Height * Chapters);
    for (int i = 0; i < Chapters; i++)
        numbers.Write(std::to_string(Chapters - i), {30, (float(i) + 0.5f) * Height}, 46, Colour());
    // Transparent pixels become white, too. Otherwise the numbers would have dark edges.
    for (size_t i = 0; i < numbers.picture.bytes.size(); i += 4)
        std::fill_n(&numbers.picture.bytes[i], 3, uint8_t(255));
    return numbers.picture;
}

struct Entry {
    const char* name;
    Picture (*draw)();
};
constexpr Entry Entries[] = {
    {"Pages/soft_shadow", SoftShadow}, {"Pages/tape", Tape},      {"Pages/sticky", Sticky},
    {"Pages/stamp_lsd", Stamp},        {"Pages/lsd_icon", Logo},  {"Pages/doodle_loop", Loop},
    {"Pages/doodle_tick", Tick},       {"tab_icons", TabNumbers},
};

void Add(const std::string& name, std::function<Picture()> draw) {
    std::string path = "Vael/HowToPlay/" + name;
    Resources::Register<Texture>(path, [path, draw = std::move(draw)] {
        TextureInfo info{.filter = TextureFilter::Trilinear, .mips = true, .keep = false};
        return std::make_shared<Texture>(path, draw(), info);
    });
}

} // namespace

void RegisterManualPictures() {
    for (const Entry& entry : Entries) Add(entry.name, entry.draw);
    for (const char* photo : {"astronaut", "cleaning", "capsule", "matrix", "outpost", "robot", "rideon",
                              "lander", "bunks", "whiteboard"}) {
        std::string name = std::string("Pages/photo_") + photo;
        Add(name, [name] {
            auto file = Resources::File("Vael/HowToPlay/" + name + ".jpg");
            return file ? Picture::Decode(std::as_bytes(file->Bytes())) : Picture(1, 1);
        });
    }
}
