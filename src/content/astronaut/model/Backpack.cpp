#include "content/astronaut/model/SuitParts.h"
#include "content/kit/Sculpture.h"
#include "content/materials/Materials.h"
#include "engine/maths/Scalar.h"

using namespace astronaut;

namespace {

constexpr Vec3 Middle{0, 1.265f, -0.272f};

} // namespace

void AddBackpack(Outfit& outfit) {
    Mat4 middle = At(Middle);
    auto add = [&](const char* material, const MeshData& shape, const Mat4& at = Mat4(1)) {
        outfit.Hard("Chest", material, shape, middle * at);
    };
    auto both = [&](const char* material, const MeshData& shape, const Mat4& at) {
        add(material, shape, at);
        add(material, shape, Mirrored() * at);
    };

    Sculpture pack;
    pack.Add(Block(Vec3(0), {0.35f, 0.5f, 0.19f}, 0.055f));
    pack.Add(Block({0, 0.005f, -0.05f}, {0.245f, 0.43f, 0.13f}, 0.045f), 0.02f);
    pack.Cut(Block({0, -0.175f, -0.12f}, {0.17f, 0.075f, 0.04f}, 0.012f), 0.006f); // the radiator's recess
    add(suit_material::Shell, Painted(pack.Mesh(0.007f), Nowhere));
    // A panel in the suit's colour, since crewmates mostly see each other from behind
    Mat4 back = At(0, 0.055f, -0.112f) * Turned(Right, -90);
    add(material::Dark, Extrude(Contour::Rectangle({0.192f, 0.268f}, 0.036f), 0.01f, 0.003f), back);
    add(suit_material::Shell,
        Painted(Extrude(Contour::Rectangle({0.178f, 0.254f}, 0.03f), 0.016f, 0.006f), Everywhere), back);
    for (float y : {-0.2f, -0.187f, -0.174f, -0.161f, -0.148f})
        add(material::Dark, Box({0.158f, 0.0055f, 0.022f}, 0.002f), At(0, y, -0.106f) * Turned(Right, 25));

    // An oxygen tank on each side
    MeshData tank = Lathe(Contour::Profile({{0, 0},
                                            {0.03f, 0, 0.012f},
                                            {0.052f, 0.02f, 0.026f},
                                            {0.052f, 0.31f, 0.03f},
                                            {0.02f, 0.34f, 0.01f},
                                            {0.017f, 0.36f, 0.003f},
                                            {0, 0.36f}}));
    Mat4 stand = At(0.182f, -0.19f, -0.012f);
    both(suit_material::Shell, Painted(tank, [](Vec3 p) { return std::abs(p.y - 0.262f) - 0.014f; }), stand);
    for (float y : {0.06f, 0.215f})
        both(material::Dark,
             Lathe(Contour::Profile(
                 {{0.05f, -0.011f}, {0.0555f, -0.011f, 0.003f}, {0.0555f, 0.011f, 0.003f}, {0.05f, 0.011f}})),
             stand * At(0, y, 0));
    both(material::Metal, Drum(0.013f, 0.022f, 0.004f), stand * At(0, 0.355f, 0));
    both(material::Metal, Bolt(0.012f), stand * At(0, 0.375f, 0));

    // A handle on top for lifting the backpack, bolts, and a faintly glowing strip on its rear
    Vec3 grip[] = {
        {-0.07f, 0.24f, -0.02f}, {-0.07f, 0.285f, -0.03f}, {0.07f, 0.285f, -0.03f}, {0.07f, 0.24f, -0.02f}};
    add(material::Dark, Tube(Bent(grip, 0.025f), 0.0095f));
    add(material::Rubber, Drum(0.0125f, 0.075f, 0.004f), At(0.0375f, 0.285f, -0.03f) * Turned(Forward, 90));
    both(material::Metal, Bolt(0.008f), At(0.148f, 0.2f, -0.093f) * Turned(Right, -90));
    both(material::Metal, Bolt(0.008f), At(0.148f, -0.2f, -0.093f) * Turned(Right, -90));
    add(material::Screen, Box({0.075f, 0.012f, 0.008f}, 0.003f), At(0, -0.108f, -0.115f));

    // Hoses lead from the foot of the backpack round the waist to the chest.
    auto place = [](float x, float y, float z) { return Vec3(x, y, z) - Middle; };
    Vec3 hose[] = {place(0.13f, 1.06f, -0.24f), place(0.2f, 1.04f, -0.17f), place(0.228f, 1.09f, -0.04f),
                   place(0.2f, 1.165f, 0.1f), place(0.118f, 1.205f, 0.175f)};
    both(material::Rubber, Hose(Flowing(hose), 0.0175f, 0.024f), Mat4(1));
    both(material::Metal, Drum(0.02f, 0.03f, 0.004f), At(hose[0]) * Turned(Right, -60));
}

void AddChestGear(Outfit& outfit) {
    Mat4 box = At(0, 1.262f, 0.168f) * Turned(Right, -4);
    auto add = [&](const char* material, const MeshData& shape, const Mat4& at = Mat4(1)) {
        outfit.Hard("Chest", material, shape, box * at);
    };
    auto both = [&](const char* material, const MeshData& shape, const Mat4& at) {
        add(material, shape, at);
        add(material, shape, Mirrored() * at);
    };
    add(suit_material::Shell,
        Painted(Box({0.218f, 0.138f, 0.075f}, 0.02f), [](Vec3 p) { return 0.052f - p.y; }));
    add(material::Dark, Box({0.196f, 0.086f, 0.02f}, 0.006f), At(0, -0.012f, 0.032f));
    add(material::Screen, Box({0.082f, 0.05f, 0.008f}, 0.004f), At(-0.038f, -0.01f, 0.0405f));
    for (float y : {0.008f, -0.026f}) {
        add(suit_material::Shell, Painted(Drum(0.0125f, 0.013f, 0.004f), Everywhere),
            At(0.033f, y, 0.04f) * Turned(Right, 90));
        add(material::Metal, Drum(0.0095f, 0.011f, 0.003f), At(0.068f, y, 0.04f) * Turned(Right, 90));
    }
    both(material::Metal, Drum(0.02f, 0.028f, 0.005f), At(0.098f, -0.052f, 0.008f) * Turned(Forward, -120));

    // Straps over the shoulders to the backpack
    Contour band = Contour::Rectangle({0.009f, 0.042f}, 0.004f);
    Vec3 strap[] = {{0.088f, 1.32f, 0.17f},   {0.101f, 1.4f, 0.142f},  {0.112f, 1.468f, 0.06f},
                    {0.115f, 1.487f, -0.03f}, {0.113f, 1.45f, -0.13f}, {0.11f, 1.39f, -0.19f}};
    MeshData webbing = Sweep(band, Flowing(strap), 0.003f, Right);
    for (const Mat4& side : {Mat4(1), Mirrored()}) outfit.Hard("Chest", material::Dark, webbing, side);
    for (const Mat4& side : {Mat4(1), Mirrored()})
        outfit.Hard("Chest", material::Metal, Box({0.05f, 0.03f, 0.01f}, 0.004f),
                    side * At(0.096f, 1.372f, 0.16f) * Turned(Right, -22));
}
