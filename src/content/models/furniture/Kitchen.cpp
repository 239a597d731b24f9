#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "content/models/furniture/Furniture.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "play/leisure/kitchen/VaelKitchen.h"
#include "rules/numbers/LightBits.h"

#include <array>
#include <cmath>

namespace {

constexpr const char* Coffee = "Vael/Kitchen/Coffee";

constexpr Vec3 Size(2.6f, 2.3f, 0.7f);
constexpr float Counter = 1.02f;
constexpr float Machine = 0.62f, Bin = -0.86f; // x of the coffee machine and of the bin

void AddCupboards(ModelPart& part) {
    part.Add(material::Foot, Worn(Box({Size.x, 0.16f, Size.z - 0.08f}, 0.03f), 0.5f),
             At(0, 0.08f, Size.z / 2 - 0.04f));
    part.Add(material::Dark, Rimmed(Box({Size.x - 0.04f, Counter - 0.2f, Size.z - 0.1f}, 0.01f), 0.15f),
             At(0, Counter / 2 + 0.05f, Size.z / 2 - 0.05f));
    for (int i = 0; i < 4; i++) {
        float x = -0.975f + 0.65f * float(i);
        part.Add(material::Hull, Upright(Contour::Rectangle({0.61f, 0.76f}, 0.06f), 0.05f, 0.02f),
                 At(x, 0.56f, Size.z - 0.1f));
        if (i == 0) continue; // the bin's door has no handle
        part.Add(material::Orange, Box({0.24f, 0.035f, 0.03f}, 0.012f), At(x, 0.84f, Size.z - 0.04f));
    }
    part.Add(material::Foot, Upright(Contour::Rectangle({0.4f, 0.2f}, 0.08f), 0.012f, 0.004f),
             At(-0.975f, 0.72f, Size.z - 0.052f));
    part.Add(material::White, Box({Size.x + 0.04f, 0.07f, Size.z}, 0.025f), At(0, Counter, Size.z / 2));
    part.Add(material::Foot, Upright(Contour::Rectangle({Size.x, 0.66f}, 0.05f), 0.03f, 0.012f),
             At(0, 1.4f, 0.06f)); // in front of the wall's panels
    part.Add(material::Orange, Box({Size.x - 0.04f, 0.035f, 0.03f}, 0.01f), At(0, 1.1f, 0.09f));
    // Above: closed cupboards and the light under them.
    part.Add(material::White, Box({Size.x, 0.5f, 0.38f}, 0.06f), At(0, Size.y - 0.25f, 0.19f));
    for (int i = 0; i < 3; i++)
        part.Add(material::Hull, Upright(Contour::Rectangle({0.8f, 0.4f}, 0.06f), 0.03f, 0.015f),
                 At(-0.85f + 0.85f * float(i), Size.y - 0.25f, 0.36f));
    part.Add(material::Lamp, Box({Size.x - 0.4f, 0.025f, 0.05f}, 0.008f), At(0, Size.y - 0.508f, 0.28f));
    // A basin with a tap.
    part.Add(material::Metal, Box({0.5f, 0.02f, 0.36f}, 0.008f), At(0.1f, Counter + 0.032f, 0.36f));
    part.Add(
        material::Metal,
        Tube(Bent({{0.1f, Counter, 0.12f}, {0.1f, 1.36f, 0.12f}, {0.1f, 1.36f, 0.32f}, {0.1f, 1.28f, 0.32f}},
                  0.06f),
             0.014f));
}

void AddMachine(Model& model) {
    ModelPart& body = model.Part("Kitchen | coffee machine", {Machine, Counter + 0.035f, 0.32f});
    body.Add(material::Foot, Extrude(Contour::Rectangle({0.46f, 0.42f}, 0.08f), 0.06f, 0.015f));
    body.Add(material::White, Extrude(Contour::Rectangle({0.42f, 0.18f}, 0.06f), 0.52f, 0.02f),
             At(0, 0.05f, -0.1f));
    body.Add(material::Metal, Drum(0.085f, 0.012f, 0.004f), At(0, 0.058f, 0.08f));
    body.Add(material::Screen, Upright(Contour::Rectangle({0.2f, 0.1f}, 0.02f), 0.01f, 0.003f),
             At(0, 0.25f, -0.012f));
    ModelPart& head = model.Part("Kitchen | coffee head", {Machine, Counter + 0.4f, 0.32f});
    head.Add(material::White, Extrude(Contour::Rectangle({0.44f, 0.38f}, 0.1f), 0.19f, 0.05f));
    head.Add(material::Orange, Extrude(Contour::Rectangle({0.45f, 0.39f}, 0.1f), 0.03f, 0.01f),
             At(0, 0.03f, 0));
    head.Add(material::Metal, Drum(0.03f, 0.07f, 0.008f), At(0, -0.06f, 0.08f));
    head.Add(material::OrangeLamp, Drum(0.02f, 0.012f, 0.004f), At(0.14f, 0.12f, 0.188f) * Turned(Right, 90));
}

void AddMug(ModelPart& part) {
    // Glazed, without wear: on something this small, worn edges would be smeared all over it. The band is
    // painted on, so that it also stays visible from afar.
    constexpr float Wide = 0.07f, High = 0.144f, BandFrom = 0.1f, BandTo = 0.116f;
    auto add = [&](const char* paint, const MeshData& shape) { part.Add(paint, Worn(shape, 0)); };
    add(material::White,
        Lathe(Contour::Profile({{0, 0.004f}, {0.058f, 0, 0.006f}, {Wide, 0.02f, 0.01f}, {Wide, BandFrom}})));
    add(material::Orange, Lathe(Contour::Profile({{Wide, BandFrom}, {Wide, BandTo}})));
    add(material::White, Lathe(Contour::Profile({{Wide, BandTo},
                                                 {Wide, High, 0.003f},
                                                 {0.063f, High, 0.003f},
                                                 {0.062f, 0.014f, 0.008f},
                                                 {0, 0.014f}})));
    add(material::White,
        Tube(Bent({{-0.062f, 0.116f, 0}, {-0.118f, 0.116f, 0}, {-0.118f, 0.038f, 0}, {-0.062f, 0.038f, 0}},
                  0.03f),
             0.0085f));
}

void AddCoffee(Model& model, ModelPart& mug) {
    ModelPart& coffee = model.Part("Kitchen | coffee mug coffee", {0, 0.126f, 0}, {1, 0, 0, 0}, &mug);
    coffee.plain = true;
    coffee.Add(Coffee, Drum(0.0615f, 0.002f, 0), At(0, -0.002f, 0));
}

void MakeMug(Model& model) {
    AddMug(model.Root());
    OnePaint(model.Root());                // hundreds of mugs may lie around
    std::array<Contour::Corner, 12> round; // enough corners for a mug to roll
    for (size_t i = 0; i < round.size(); i++) {
        float angle = 2 * Pi * float(i) / float(round.size());
        round[i] = {0.0695f * std::cos(angle), 0.0695f * std::sin(angle)};
    }
    model.Root().SolidHull(Extrude(Contour::Outline(round), 0.144f, 0));
    model.Root().SolidBox({-0.09f, 0.075f, 0}, {0.045f, 0.09f, 0.022f});
    AddCoffee(model, model.Root());
}

void MakeKitchen(Model& model) {
    Coarse coarse(0.002f);
    ModelPart& cupboards = model.Root();
    AddCupboards(cupboards);
    cupboards.SolidBox({0, Counter / 2, Size.z / 2}, {Size.x, Counter, Size.z});
    cupboards.SolidBox({0, Size.y - 0.25f, 0.2f}, {Size.x, 0.5f, 0.4f});
    AddMachine(model);
    ModelPart& mug = model.Part("Kitchen | coffee mug", {Machine, Counter + 0.105f, 0.4f}, AxisTurn(Up, 60));
    AddMug(mug);
    AddCoffee(model, mug);
    ModelPart& lid = model.Part("Kitchen | trash lid", {Bin, Counter + 0.035f, 0.16f});
    lid.Add(material::Foot, Extrude(Contour::Circle(0.2f), 0.025f, 0.01f), At(0, 0, 0.2f));
    lid.Add(material::Orange, Box({0.12f, 0.02f, 0.03f}, 0.008f), At(0, 0.035f, 0.34f));
    for (int i = 0; i < 3; i++)
        AddMug(model.Part("Kitchen | shelf mug", {-0.6f + 0.17f * float(i), Counter + 0.035f, 0.19f},
                          AxisTurn(Up, 40 + 25 * float(i))));
    for (ModelPart& part : model.parts) part.fewTriangles = true;
    model.onFloor = true;
}

/// An animation in which a part moves from its rest and back. `how` returns how far it has moved and turned
/// at a share of the clip, 0 to 1.
template <class F> VaelKitchen::Clip Animate(std::string name, float seconds, SceneObject& part, F&& how) {
    VaelKitchen::Clip clip{.name = std::move(name), .frames = int(seconds * 30) + 1, .tracks = {}};
    VaelKitchen::Track track{.target = part, .position = {}, .rotation = {}, .scale = {}};
    for (int frame = 0; frame < clip.frames; frame++) {
        auto [move, turn] = how(float(frame) / float(clip.frames - 1));
        track.position.push_back(part.LocalPosition() + move);
        track.rotation.push_back(part.LocalRotation() * turn);
        track.scale.push_back(Vec3(1));
    }
    clip.tracks.push_back(std::move(track));
    return clip;
}

BoxCollider& AddAim(SceneObject& root, const char* name, Vec3 centre, Vec3 size) {
    SceneObject& object = SceneObject::Create(name, &root);
    object.SetLocalPosition(centre);
    BoxCollider& box = object.Add<BoxCollider>(Vec3(0), size);
    box.SetTrigger(true);
    return box;
}

void DressKitchen(SceneObject& root) {
    VaelKitchen& kitchen = root.Add<VaelKitchen>();
    SceneObject& strip = SceneObject::Create("Lamp", &root); // the lamp under the cupboards
    strip.SetLocalPose({0, 1.74, 0.4}, Look({0, -1, 0.25f}, Forward));
    Light& lamp = strip.Add<Light>();
    lamp.colour = Colour::Bytes(255, 226, 190);
    lamp.intensity = 5;
    lamp.range = 4;
    lamp.kind = Light::Kind::Spot;
    lamp.angle = 150;
    lamp.innerAngle = 70;
    lamp.mask = light_bit::Building | light_bit::Indoors | light_bit::OwnBody;
    kitchen.coffeeAim = AddAim(root, "Coffee aim", {Machine, 1.35f, 0.36f}, {0.62f, 0.72f, 0.62f});
    kitchen.trashAim = AddAim(root, "Trash aim", {Bin, 0.85f, 0.42f}, {0.62f, 0.8f, 0.7f});
    kitchen.mug = root.Find("Kitchen | coffee mug");
    kitchen.brew = Animate("brew", 6, *root.Find("Kitchen | coffee head"), [](float t) {
        // The machine's head presses down on the mug, trembles, and lets go.
        float down = Smoothstep(0, 0.08f, t) * (1 - Smoothstep(0.92f, 1, t));
        return std::pair(Vec3(0, -0.035f * down + 0.0012f * down * std::sin(t * 260), 0), Quat(1, 0, 0, 0));
    });
    kitchen.trash = Animate("trash", 1, *root.Find("Kitchen | trash lid"), [](float t) {
        return std::pair(Vec3(0), AxisTurn(Right, -70 * std::sin(Pi * Smoothstep(t))));
    });
}

} // namespace

void RegisterKitchen() {
    Resources::Register<Material>(Coffee, [] {
        auto coffee = std::make_shared<Material>("Lit");
        coffee->Set("_BaseColor", Colour::Bytes(44, 29, 14));
        coffee->Set("_Smoothness", 0.6f);
        return coffee;
    });
    RegisterModel(VaelKitchen::Model, "models/furniture", MakeKitchen, DressKitchen);
    RegisterModel(VaelKitchen::Mug, "models/furniture", MakeMug);
}
