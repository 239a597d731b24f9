#include "content/astronaut/model/GearModel.h"
#include "content/astronaut/model/SuitParts.h"
#include "content/materials/Materials.h"
#include "engine/maths/Scalar.h"

using namespace astronaut;

namespace {

// The lower end of the right engine, behind the backpack
constexpr Vec3 Engine{0.15f, 1.02f, -0.425f};

MeshData InColour(const MeshData& shape) { return Painted(shape, Everywhere); }

void AddJetpack(Model& model) {
    ModelPart& jetpack = model.Part("SuitGear_Jetpack");
    Mat4 engine = At(Engine) * Turned(Forward, -5);
    jetpack.AddBoth(suit_material::Shell,
                    Painted(Lathe(Contour::Profile({{0, 0.04f},
                                                    {0.05f, 0.04f, 0.008f},
                                                    {0.057f, 0.12f, 0.05f},
                                                    {0.055f, 0.29f, 0.04f},
                                                    {0.03f, 0.345f, 0.02f},
                                                    {0, 0.35f}})),
                            [](Vec3 p) { return 0.235f - p.y; }),
                    engine);
    jetpack.AddBoth(material::Dark,
                    Lathe(Contour::Profile({{0, 0.01f},
                                            {0.03f, 0.01f},
                                            {0.034f, 0, 0.003f},
                                            {0.04f, 0, 0.003f},
                                            {0.034f, 0.03f, 0.01f},
                                            {0.043f, 0.05f, 0.006f},
                                            {0, 0.05f}})),
                    engine);
    jetpack.AddBoth(material::Metal, Ring(0.0375f, 0.004f), engine * At(0, 0.001f, 0));
    for (float y : {0.1f, 0.215f})
        jetpack.AddBoth(
            material::Dark,
            Lathe(Contour::Profile(
                {{0.05f, -0.009f}, {0.0605f, -0.009f, 0.003f}, {0.0605f, 0.009f, 0.003f}, {0.05f, 0.009f}})),
            engine * At(0, y, 0));
    jetpack.AddBoth(material::Dark, Box({0.03f, 0.13f, 0.05f}, 0.008f), At(0.135f, 1.2f, -0.385f));
    // The lamps on this bar between the engines show crewmates how many boosts are left.
    jetpack.Add(suit_material::Shell, Painted(Box({0.25f, 0.062f, 0.045f}, 0.016f), Nowhere),
                At(0, 1.1f, -0.418f));
    jetpack.Add(material::Dark, Box({0.17f, 0.034f, 0.01f}, 0.004f), At(0, 1.1f, -0.4395f));
    Vec3 pipe[] = {
        {0.09f, 1.125f, -0.41f}, {0.09f, 1.17f, -0.435f}, {0.11f, 1.22f, -0.45f}, {0.13f, 1.25f, -0.44f}};
    jetpack.AddBoth(material::Rubber, Tube(Flowing(pipe), 0.008f), Mat4(1));

    for (int i = 0; i < 4; i++) {
        ModelPart& pip = model.Part("SuitGear_Jetpack_Pip_" + std::to_string(i + 1),
                                    {0.038f * float(i) - 0.057f, 1.1f, -0.4445f});
        pip.Add(material::Lamp, Box({0.026f, 0.018f, 0.008f}, 0.003f));
    }
    for (float side : {-1.0f, 1.0f}) {
        ModelPart& flame = model.Part(side < 0 ? "SuitGear_Jetpack_Flame_L" : "SuitGear_Jetpack_Flame_R",
                                      Engine * Vec3(side, 1, 1), AxisTurn(Forward, -5 * side));
        flame.castsShadow = false;
        flame.hidden = true; // until the engine burns
        // v: 0 at the nozzle, 1 at the tip
        MeshData jet = Lathe(Contour::Profile(
            {{0, -0.42f}, {0.012f, -0.36f, 0.02f}, {0.036f, -0.12f, 0.1f}, {0.027f, 0}, {0, 0}}));
        for (Vec3 p : jet.positions) jet.uvs.push_back({0, -p.y / 0.42f});
        flame.Add("Vael/SuitGear/Flame", jet);
    }
}

void AddBoots(Model& model) {
    for (float side : {-1.0f, 1.0f}) {
        const char* names[] = {side < 0 ? "SuitGear_Boot_L" : "SuitGear_Boot_R",
                               side < 0 ? "SuitGear_Boot_Glow_L" : "SuitGear_Boot_Glow_R"};
        Mat4 pose = (side < 0 ? Mirrored() : Mat4(1)) * BootPose();
        ModelPart& boot = model.Part(names[0]);
        // A frame of magnets round the sole, held by a clasp over the instep
        Contour inner = SoleOutline(-0.008f).Hole();
        boot.Add(material::Dark, Extrude(SoleOutline(0.017f), 0.044f, 0.008f, {&inner, 1}),
                 pose * At(0, 0.008f, 0));
        boot.Add(suit_material::Shell, InColour(Extrude(SoleOutline(0.022f), 0.012f, 0.004f, {&inner, 1})),
                 pose * At(0, 0.043f, 0));
        for (float z : {-0.075f, 0.2f})
            boot.Add(material::Metal, Box({0.075f, 0.034f, 0.03f}, 0.006f),
                     pose * At(0, 0.03f, z + (z < 0 ? -0.05f : 0.062f)));
        Vec3 clasp[] = {{-0.105f, 0.05f, 0.02f}, {-0.1f, 0.13f, 0.03f}, {-0.05f, 0.19f, 0.06f},
                        {0, 0.205f, 0.07f},      {0.05f, 0.19f, 0.06f}, {0.1f, 0.13f, 0.03f},
                        {0.105f, 0.05f, 0.02f}};
        boot.Add(material::Dark,
                 Sweep(Contour::Rectangle({0.014f, 0.05f}, 0.006f), Flowing(clasp), 0.004f,
                       Normalize(Vec3(0, 0.5f, 1))),
                 pose);
        boot.Add(suit_material::Shell, InColour(Box({0.06f, 0.018f, 0.05f}, 0.006f)),
                 pose * At(0, 0.209f, 0.073f) * Turned(Right, 62));

        ModelPart& glow = model.Part(names[1]);
        Contour within = SoleOutline(0).Hole(); // inside the magnets' frame
        glow.Add(material::Lamp, Extrude(SoleOutline(0.0195f), 0.009f, 0.003f, {&within, 1}),
                 pose * At(0, 0.022f, 0));
    }
}

} // namespace

void MakeSuitGear(Model& model) {
    AddJetpack(model);
    AddBoots(model);
}
