#include "content/astronaut/model/SuitParts.h"
#include "content/kit/Sculpture.h"
#include "content/materials/Materials.h"
#include "engine/maths/Scalar.h"

using namespace astronaut;

namespace {

constexpr Vec3 Radii{0.228f, 0.236f, 0.236f}; // radii of the helmet's shell

// The opening for the visor: its size, the radius of its corners, and its height relative to the helmet's
// middle
constexpr Vec2 OpeningSize{0.362f, 0.222f};
constexpr float OpeningRound = 0.1f, OpeningHeight = -0.016f;
Solid Opening() {
    return Block({0, OpeningHeight, 0.2f}, {OpeningSize.x, OpeningSize.y, 0.35f}, OpeningRound);
}

float Stripe(Vec3 p) { return std::max({std::abs(p.x) - 0.034f, -0.06f - p.y, p.z - 0.12f}); }

MeshData Shell() {
    Sculpture shell;
    shell.Add(Egg(Vec3(0), Radii));
    shell.Cut(Opening(), 0.006f);
    shell.Keep(Behind({0, -0.2f, 0}, -Up), 0.01f);
    return shell.Mesh(0.0065f);
}

/// A bar round the opening, `outside` metres beyond its edge.
MeshData Frame(float outside, float radius) {
    std::vector<Contour::Point> outline =
        Contour::Rectangle(OpeningSize + 2 * outside, OpeningRound + outside).points;
    std::vector<Vec3> line;
    for (size_t i = 0; i < outline.size() + 4; i++) { // a few more, so that the bar's ends overlap
        Vec2 from = outline[i % outline.size()].at, to = outline[(i + 1) % outline.size()].at;
        // The straight sides need points in between, too, because they bend over the shell.
        int steps = std::max(1, int(Distance(from, to) / 0.015f));
        for (int step = 0; step < steps; step++) {
            Vec2 at = Lerp(from, to, float(step) / float(steps)) + Vec2(0, OpeningHeight),
                 share = at / Vec2(Radii);
            line.push_back({at, Radii.z * std::sqrt(1 - Dot(share, share))});
        }
    }
    return Tube(line, radius);
}

// A shade over the eyes, like the peak of a cap
MeshData Brow() {
    Sculpture brow;
    brow.Add(Egg({0, 0, 0.004f}, Radii + Vec3(0.018f, 0.015f, 0.044f)));
    brow.Cut(Egg(Vec3(0), Radii + Vec3(-0.004f, -0.004f, 0.019f)));
    brow.Keep(Behind({0, 0.094f, 0.2f}, {0, -1, -0.1f}), 0.008f);
    brow.Keep(Behind({0, 0.1f, 0.07f}, {0, 0.35f, -1}), 0.008f);
    return brow.Mesh(0.005f);
}

/// The piping along the edge of the shade
MeshData BrowEdge() {
    std::vector<Vec3> line;
    for (int degrees = -68; degrees <= 68; degrees += 4) {
        float turn = float(degrees) * DegreesToRadians, height = 0.096f;
        Vec3 radii = Radii + Vec3(0.008f, 0.006f, 0.031f);
        float wide = std::sqrt(1 - height * height / (radii.y * radii.y));
        Vec3 at(radii.x * wide * std::sin(turn), height, 0.004f + radii.z * wide * std::cos(turn));
        line.push_back(at - Vec3(0, 0.1f * (at.z - 0.2f), 0));
    }
    return Tube(line, 0.0085f);
}

} // namespace

void AddHelmet(Outfit& outfit) {
    Mat4 middle = At(Helmet);
    auto add = [&](const char* material, const MeshData& shape, const Mat4& at = Mat4(1)) {
        outfit.Hard("Head", material, shape, middle * at);
    };
    auto both = [&](const char* material, const MeshData& shape, const Mat4& at) {
        add(material, shape, at);
        add(material, shape, Mirrored() * at);
    };
    add(suit_material::Shell, Painted(Shell(), Stripe));
    add(suit_material::Shell, Painted(Brow(), [](Vec3 p) { return std::abs(p.x) - 0.034f; }));
    add(material::Dark, BrowEdge());
    add(suit_material::Shell, Painted(Frame(0.009f, 0.0135f), Everywhere));
    add(material::Rubber, Frame(-0.004f, 0.0095f));

    // Earpieces with a lamp above each, and an antenna
    Mat4 ear = At(0.212f, -0.012f, -0.012f) * Turned(Forward, -90);
    both(material::Dark,
         Lathe(Contour::Profile(
             {{0, 0}, {0.068f, 0, 0.004f}, {0.066f, 0.02f, 0.006f}, {0.052f, 0.028f, 0.004f}, {0, 0.028f}})),
         ear);
    both(suit_material::Shell,
         Painted(Lathe(Contour::Profile({{0, 0.02f},
                                         {0.046f, 0.02f},
                                         {0.046f, 0.034f, 0.005f},
                                         {0.036f, 0.039f, 0.004f},
                                         {0.034f, 0.034f, 0.003f},
                                         {0, 0.034f}})),
                 Everywhere),
         ear);
    both(material::Metal, Bolt(0.011f), ear * At(0, 0.033f, 0));
    Mat4 lamp = At(0.216f, 0.082f, 0.03f) * Turned(Up, 4) * Turned(Right, 84);
    both(material::Dark,
         Lathe(Contour::Profile({{0, -0.05f},
                                 {0.018f, -0.05f, 0.008f},
                                 {0.025f, -0.02f, 0.01f},
                                 {0.027f, 0.032f, 0.004f},
                                 {0.0225f, 0.032f, 0.002f},
                                 {0.02f, 0.022f},
                                 {0, 0.022f}})),
         lamp);
    both(material::Metal, Ring(0.0262f, 0.0026f), lamp * At(0, 0.006f, 0));
    both(material::Dark, Box({0.022f, 0.05f, 0.03f}, 0.006f), At(0.213f, 0.05f, 0.012f));
    Vec3 antenna[] = {{-0.226f, 0.02f, -0.045f}, {-0.236f, 0.12f, -0.062f}, {-0.243f, 0.225f, -0.082f}};
    add(material::Rubber, Tube(Flowing(antenna), 0.0045f));
    add(suit_material::Shell, Painted(Ball(0.0095f), Everywhere), At(antenna[2]));

    // The ring that locks the helmet to the suit
    Mat4 neck = At(0, 1.474f, 0.028f) * Turned(Right, 6);
    auto lock = [&](const char* material, const MeshData& shape, const Mat4& at = Mat4(1)) {
        outfit.Hard("Chest", material, shape, neck * at);
    };
    lock(material::Dark, Lathe(Contour::Profile({{0.12f, -0.03f},
                                                 {0.158f, -0.03f, 0.006f},
                                                 {0.161f, 0, 0.008f},
                                                 {0.148f, 0.021f, 0.008f},
                                                 {0.12f, 0.021f}})));
    lock(material::Metal, Ring(0.1545f, 0.0055f), At(0, -0.004f, 0));
    for (float turn : {0.0f, 90.0f, 180.0f, 270.0f})
        lock(suit_material::Shell, Painted(Box({0.036f, 0.03f, 0.014f}, 0.005f), Everywhere),
             Turned(Up, turn + 45) * At(0, -0.009f, 0.156f));

    // The visor is a separate part, because the eyes show on it.
    Sculpture glass;
    glass.Add(Egg({0, 0, 0.003f}, Radii - 0.007f));
    glass.Keep(Behind({0, 0, 0.055f}, -Forward));
    glass.Keep(Block({0, -0.018f, 0.2f}, {0.41f, 0.27f, 0.4f}, 0.12f));
    ModelPart* head = nullptr;
    for (ModelPart& part : outfit.model.parts) {
        if (part.name == "Head") head = &part;
    }
    // u runs over the glass to the astronaut's left, v up, both in metres from the middle between their eyes.
    MeshData visor = Painted(
        glass.Mesh(0.009f), [](Vec3 p) { return std::atan2(-p.x, p.z) * 0.225f; },
        [](Vec3 p) { return p.y; });
    outfit.model.Part("Visor", Helmet - Head, Quat(1, 0, 0, 0), head).Add(suit_material::Visor, visor);

    // Lenses of the helmet lamps; hidden while the lamps are off
    ModelPart& lenses = outfit.model.Part("Helmet lamp lenses", Helmet - Head, Quat(1, 0, 0, 0), head);
    lenses.AddBoth(material::Lamp, Drum(0.0205f, 0.006f, 0.002f), lamp * At(0, 0.022f, 0));
    lenses.castsShadow = false;
}
