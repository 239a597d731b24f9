#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/machines/MachineMaterials.h"
#include "content/models/machines/MachineModels.h"
#include "content/models/machines/MachineParts.h"
#include "play/conveyors/machines/VaelStonePressView.h"
#include "screens/conveyors/VaelProductionInteraction.h"

// From −x to +x: two towers for dust and sand, a rotating kiln, a press, and the rollers on which a hot block
// leaves.

namespace {

constexpr float SightBottom = 1.233f, SightTop = 1.867f;
constexpr Vec3 Mould(0.95f, 0.848f, 0); // the middle of the block's bottom
constexpr Vec3 Kiln(-0.42f, 1.88f, 0);  // the kiln's middle; it lies along x
constexpr float KilnRadius = 0.5f, KilnLength = 1.5f, TowerX = -1.62f, TowerZ = 0.6f;
constexpr Vec2 Block(0.42f, 0.34f);
constexpr float BlockHeight = 0.28f, RamStroke = 0.47f;
const Mat4 AlongX = Turned(Forward, -90); // turns +y to +x

void AddTower(ModelPart& body, float z, float bottom) {
    Mat4 at = At(TowerX, 0, z);
    Contour plan = Contour::Rectangle({1, 1.06f}, 0.26f);
    body.Add(material::Hull, Rimmed(Extrude(plan, 2.56f - bottom, 0.03f), 0.3f), at * At(0, bottom, 0));
    body.Add(material::Orange, Extrude(plan.Grown(0.03f), 0.08f, 0.012f), at * At(0, 2.34f, 0));
    body.Add(material::Hull, Extrude(plan.Grown(0.04f), 0.3f, 0.2f), at * At(0, 2.55f, 0));
    body.Add(material::Foot, Drum(0.16f, 0.1f, 0.03f), at * At(0, 2.82f, 0));
    AddPort(body, At(-2.16f, 0, z) * Turned(Up, -90));
    float side = z > 0 ? 1.0f : -1.0f; // the z direction of the tower's outer face, which has the gauges
    body.Add(material::Foot, Upright(Contour::Rectangle({0.62f, 0.92f}, 0.12f), 0.05f, 0.02f),
             At(TowerX, 1.55f, side * 1.12f) * Turned(Up, side > 0 ? 0.0f : 180.0f));
    AddSightGlass(body, {TowerX - 0.14f, 0, side * 1.2f}, SightBottom, SightTop, 0.065f);
}

void AddKilnBed(ModelPart& body) {
    for (float x : {-0.85f, 0.05f}) // supports under the rings on which the kiln turns
        body.Add(material::Foot, Box({0.26f, 0.66f, 1}, 0.05f), At(x, 1.02f, 0));
    body.Add(material::Dark, Box({0.5f, 0.4f, 0.3f}, 0.06f), At(Kiln.x, 1.02f, 0.5f)); // the motor
    body.Add(material::Metal, Drum(0.05f, 0.3f, 0.01f), At(Kiln.x, 1.1f, 0.25f) * Turned(Right, 90));
    // A hood over the kiln's hot end, with a spout that leads to the mould.
    body.Add(material::Hull, Extrude(Contour::Rectangle({0.34f, 1.24f}, 0.12f), 1.3f, 0.05f),
             At(0.42f, 1.3f, 0));
    body.Add(material::Foot, Box({0.42f, 0.1f, 0.2f}, 0.03f), At(0.68f, 1.62f, 0) * Turned(Forward, -18));
}

void AddPress(ModelPart& body) {
    for (float z : {-0.62f, 0.62f}) {
        body.Add(material::Hull, Extrude(Contour::Rectangle({0.36f, 0.26f}, 0.08f), 1.75f, 0.02f),
                 At(Mould.x, 0.75f, z));
        body.Add(material::Metal, Drum(0.04f, 1.2f, 0.01f), At(Mould.x + 0.1f, 1.1f, z * 0.66f));
    }
    body.Add(material::Hull, Extrude(Contour::Rectangle({0.62f, 1.56f}, 0.2f), 0.42f, 0.14f),
             At(Mould.x, 2.46f, 0));
    body.Add(material::Orange, Extrude(Contour::Rectangle({0.67f, 1.61f}, 0.2f), 0.07f, 0.012f),
             At(Mould.x, 2.42f, 0));
    body.Add(material::Foot, Drum(0.24f, 0.34f, 0.03f), At(Mould.x, 2.12f, 0));
    for (float z : {-0.36f, 0.36f})
        body.Add(material::Rubber, Tube(Flowing({{Mould.x, 2.3f, z * 0.6f},
                                                 {Mould.x - 0.25f, 2.2f, z},
                                                 {Mould.x - 0.42f, 1.5f, z * 1.3f},
                                                 {Mould.x - 0.3f, 0.85f, z * 1.6f}}),
                                        0.035f));
}

void AddBody(ModelPart& body, float bottom) {
    if (bottom <= 0) {
        AddFoot(body, {4.4f, 2.4f});
        bottom = FootHeight - 0.02f;
    }
    body.Add(material::Foot, Extrude(Contour::Rectangle({4.2f, 2.2f}, 0.16f), 0.76f - bottom, 0.03f),
             At(0, bottom, 0));
    for (float z : {-1.0f, 1.0f}) // lines of light along both sides of the base, then one over the mould
        body.Add(material::Lamp, Plain({-1, 0.66f, z * 1.11f - 0.012f}, {1.9f, 0.69f, z * 1.11f + 0.012f}));
    body.Add(material::Lamp, Plain({Mould.x + 0.2f, 2.4f, -0.45f}, {Mould.x + 0.24f, 2.425f, 0.45f}));
    for (float z : {-TowerZ, TowerZ}) AddTower(body, z, 0.7f);
    AddKilnBed(body);
    AddPress(body);
    for (float z : {-0.47f, 0.47f}) // guards beside the rollers
        body.Add(material::Hull, Box({1.5f, 0.2f, 0.12f}, 0.03f), At(1.4f, 0.84f, z));
    AddPort(body, At(2.16f, 0, 0) * Turned(Up, 90));
    body.Add(material::Hull, Extrude(Contour::Rectangle({0.2f, 1.16f}, 0.08f), 0.9f, 0.04f),
             At(2.02f, 0.75f, 0));
}

void AddMovingParts(Model& model) {
    ModelPart& drum = model.Part("Drum", Kiln);
    auto along = [&](const char* paint, std::initializer_list<Contour::Corner> profile) {
        drum.Add(paint, Lathe(Contour::Profile(profile)), AlongX);
    };
    constexpr float R = KilnRadius, L = KilnLength / 2;
    along(material::Metal, {{R * 0.7f, -L}, {R, -L + 0.1f, 0.05f}, {R, L - 0.1f, 0.05f}, {R * 0.8f, L}});
    for (float x : {-0.43f, 0.47f})
        along(material::Dark,
              {{R, x - 0.07f}, {R + 0.05f, x - 0.06f, 0.01f}, {R + 0.05f, x + 0.06f, 0.01f}, {R, x + 0.07f}});
    along(material::Foot, {{R, -0.04f}, {R + 0.07f, -0.04f}, {R + 0.07f, 0.04f}, {R, 0.04f}});
    for (int i = 0; i < 20; i++) // teeth that make the kiln's rotation visible
        drum.Add(material::Foot, Box({0.07f, 0.04f, 0.06f}, 0),
                 Turned(Right, 18 * float(i)) * At(0, R + 0.085f, 0));
    for (int i = 0; i < 6; i++)
        drum.Add(material::Orange, Box({0.3f, 0.02f, 0.1f}, 0),
                 Turned(Right, 60 * float(i)) * At(-0.23f, R + 0.004f, 0));

    int roller = 0;
    for (float x : {-0.85f, 0.05f}) {
        for (float z : {-0.28f, 0.28f})
            model.Part("Tyre roller " + std::to_string(++roller), {x, 1.35f, z})
                .Add(material::Metal, Drum(0.115f, 0.12f, 0.012f), AlongX * At(0, -0.06f, 0));
    }
    ModelPart& pinion = model.Part("Pinion", {Kiln.x, 1.16f, 0});
    pinion.Add(material::Metal, Drum(0.12f, 0.1f, 0.01f), AlongX * At(0, -0.05f, 0));
    for (int i = 0; i < 8; i++)
        pinion.Add(material::Foot, Box({0.09f, 0.05f, 0.04f}, 0),
                   Turned(Right, 45 * float(i)) * At(0, 0.13f, 0));
    for (int i = 0; i < 10; i++)
        model.Part("Bed roller " + std::to_string(i + 1), {0.66f + 0.15f * float(i), Mould.y - 0.035f, 0})
            .Add(material::Metal, Drum(0.035f, 0.82f, 0.006f), Turned(Right, 90) * At(0, -0.41f, 0));

    ModelPart& mould = model.Part("Mould", Mould);
    Contour inner = Contour::Rectangle(Block, 0.02f);
    mould.Add(material::Foot,
              Extrude(Contour::Rectangle(Block + Vec2(0.2f), 0.06f), 0.34f, 0.02f, std::array{inner.Hole()}),
              At(0, 0.012f, 0));
    for (float x : {-1.0f, 1.0f})
        mould.Add(material::Orange, Box({0.04f, 0.16f, 0.24f}, 0.012f),
                  At(x * (Block.x / 2 + 0.11f), 0.2f, 0));
    ModelPart& ram = model.Part("Ram", {Mould.x, Mould.y + BlockHeight + RamStroke, 0});
    ram.Add(material::Metal, Drum(0.12f, 0.9f, 0.01f), At(0, 0.08f, 0));
    ram.Add(material::Foot, Box({Block.x - 0.03f, 0.12f, Block.y - 0.03f}, 0.015f), At(0, 0.06f, 0));
}

void AddHeat(Model& model) {
    model.Part("Pour", {Mould.x - 0.08f, 1.24f, 0}).Add(material::OrangeLamp, Drum(0.035f, 0.34f, 0.01f));
    model.Part("Block", Mould)
        .Add(material::Stone, Box({Block.x - 0.01f, BlockHeight, Block.y - 0.01f}, 0.02f),
             At(0, BlockHeight / 2, 0));
    model.Part("Splash", {Mould.x, 1.017f, 0}).Add(material::OrangeLamp, Drum(0.12f, 0.02f, 0.008f));
    ModelPart& ember = model.Part("Ember", {Mould.x, 1.1f, 0});
    ember.Add(material::OrangeLamp, Box(Vec3(0.02f), 0.004f));
    ember.hidden = true;
    model.Part("Pour light", {Mould.x, 1.5f, -0.4f});
    model.Part("Kiln glow", {0.3f, Kiln.y, 0}).Add(material::OrangeLamp, Drum(0.36f, 0.03f, 0.01f), AlongX);
    model.Part("Hot band", {0.235f, Kiln.y, 0})
        .Add(material::OrangeLamp,
             Lathe(Contour::Profile(
                 {{KilnRadius + 0.01f, -0.05f}, {KilnRadius + 0.02f, -0.03f}, {KilnRadius + 0.02f, 0.01f}})),
             AlongX);
    model.Part("Cycle light", {Mould.x, 2.88f, 0}).Add(material::OrangeLamp, Drum(0.07f, 0.08f, 0.03f));
    for (float side : {-1.0f, 1.0f}) {
        bool dust = side > 0;
        model
            .Part(dust ? "Dust tower lights" : "Sand tower lights", {TowerX + 0.16f, 1.55f, side * 1.18f},
                  AxisTurn(Up, dust ? 0.0f : 180.0f))
            .Add(material::LevelLamps, LampRow(9, {0.08f, 0.05f}, 0.022f));
        model.Part(dust ? "Sight dust" : "Sight sand", {TowerX - 0.14f, 0, side * 1.2f})
            .Add(material::SightFill, Drum(0.055f, SightTop - SightBottom, 0.004f), At(0, SightBottom, 0));
    }
}

void Make(Model& model) {
    Coarse coarse(0.01f);
    for (bool raised : {false, true}) {
        ModelPart& body = model.Part(raised ? "Model raised" : "Model");
        body.hidden = raised;
        AddBody(body, raised ? 0.45f : 0.0f);
    }
    AddLegs(model, {4.4f, 2.4f});
    AddMovingParts(model);
    AddHeat(model);
    ModelPart& root = model.Root();
    root.SolidBox({0, 0.4f, 0}, {4.4f, 0.8f, 2.4f});
    root.SolidBox({TowerX, 1.8f, 0}, {1.1f, 2.1f, 2.3f});
    root.SolidBox({Kiln.x, 1.8f, 0}, {1.7f, 1.4f, 1.2f});
    for (float z : {-0.6f, 0.6f}) root.SolidBox({Mould.x, 1.7f, z}, {0.5f, 1.9f, 0.3f});
    FinishMachine(model);
}

void Dress(SceneObject& root) {
    root.Add<VaelProductionInteraction>();
    auto& view = root.Add<VaelStonePressView>();
    view.drum = &PartOf(root, "Drum");
    for (auto& roller : NumberedParts(root, "Tyre roller")) view.tyreRollers.emplace_back(roller);
    view.pinion = &PartOf(root, "Pinion");
    for (auto& roller : NumberedParts(root, "Bed roller")) view.bedRollers.emplace_back(roller);
    view.mould = &PartOf(root, "Mould");
    view.ram = &PartOf(root, "Ram");
    view.ramStroke = RamStroke;
    view.pour = &PartOf(root, "Pour");
    view.block = &PartOf(root, "Block");
    view.blockRenderer = &ShownPart(root, "Block");
    view.splash = &PartOf(root, "Splash");
    view.emberTemplate = &PartOf(root, "Ember");
    Light& light = PartOf(root, "Pour light").Add<Light>();
    light.colour = Colour::Bytes(255, 130, 40);
    light.range = 6;
    light.SetEnabled(false);
    view.pourLight = &light;
    view.dustTowerLights = &ShownPart(root, "Dust tower lights");
    view.sandTowerLights = &ShownPart(root, "Sand tower lights");
    view.sightDust = &ShownPart(root, "Sight dust");
    view.sightSand = &SandIn(root);
    view.sightBottom = SightBottom;
    view.sightTop = SightTop;
    view.kilnGlow = &ShownPart(root, "Kiln glow");
    view.hotBand = &ShownPart(root, "Hot band");
    view.cycleLight = &ShownPart(root, "Cycle light");
}

} // namespace

void RegisterStonePress() { RegisterModel("Vael/Machines/StonePress", "models/machines", Make, Dress); }
