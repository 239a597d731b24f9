#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/machines/MachineModels.h"
#include "content/models/machines/MachineParts.h"
#include "play/conveyors/machines/VaelStonePressView.h"

namespace {

constexpr float SightBottom = 1.233f, SightTop = 1.867f;
constexpr Vec3 Mould(0.95f, 0.848f, 0); // where the block is pressed: the middle of its bottom
constexpr int TyreRollers = 4, BedRollers = 9;

void Make(Model& model) {
    for (bool raised : {false, true}) {
        ModelPart& body = model.Part(raised ? "Model raised" : "Model");
        body.spare = raised;
        float bottom = raised ? 0.45f : 0.0f;
        body.Add(material::Dark, Box({4.4f, 0.75f - bottom, 2.4f}, 0.04f), At(0, (0.75f + bottom) / 2, 0));
        for (float z : {-0.6f, 0.6f}) {
            body.Add(material::White, Box({0.9f, 2.2f, 1}, 0.12f), At(-1.7f, 1.85f, z));
            AddPort(body, At(-2.2f, 0, z) * Turned(Up, -90));
        }
        body.Add(material::White, Box({0.5f, 0.4f, 1.4f}, 0.08f), At(0.95f, 2.75f, 0));
        AddPort(body, At(2.2f, 0, 0) * Turned(Up, 90));
    }
    model.Root().SolidBox({0, 0.4f, 0}, {4.4f, 0.8f, 2.4f});
    model.Root().SolidBox({-0.6f, 1.9f, 0}, {3.2f, 2.2f, 2.2f});
    model.Root().SolidBox({1.5f, 1.2f, -0.8f}, {1.3f, 0.8f, 0.4f});
    model.Root().SolidBox({1.5f, 1.2f, 0.8f}, {1.3f, 0.8f, 0.4f});
    model.Part("Drum", {-0.4f, 1.9f, 0})
        .Add(material::Metal, Drum(0.55f, 1.5f, 0.03f), Turned(Forward, 90) * At(0, -0.75f, 0));
    for (int i = 0; i < TyreRollers; i++)
        model
            .Part("Tyre roller " + std::to_string(i + 1), {i < 2 ? -0.9f : 0.1f, 1.35f, i % 2 ? -0.4f : 0.4f})
            .Add(material::Dark, Drum(0.115f, 0.12f, 0.01f), Turned(Forward, 90) * At(0, -0.06f, 0));
    model.Part("Pinion", {-0.4f, 1.25f, 0})
        .Add(material::Metal, Drum(0.16f, 0.12f, 0.01f), Turned(Forward, 90) * At(0, -0.06f, 0));
    for (int i = 0; i < BedRollers; i++)
        model.Part("Bed roller " + std::to_string(i + 1), {0.6f + 0.18f * float(i), 0.812f, 0})
            .Add(material::Metal, Drum(0.035f, 0.8f, 0.005f), Turned(Right, 90) * At(0, -0.4f, 0));
    model.Part("Mould", Mould).Add(material::Dark, Box({0.7f, 0.34f, 0.7f}, 0.03f), At(0, 0.2f, 0));
    model.Part("Ram", {Mould.x, 1.9f, 0}).Add(material::Metal, Drum(0.2f, 0.5f, 0.02f));
    model.Part("Pour", {Mould.x, 1.25f, 0}).Add(material::OrangeLamp, Drum(0.05f, 0.5f, 0.01f));
    model.Part("Block", Mould).Add(material::Stone, Box({0.42f, 0.28f, 0.34f}, 0.02f), At(0, 0.14f, 0));
    model.Part("Splash", {Mould.x, 1.017f, 0}).Add(material::OrangeLamp, Drum(0.1f, 0.02f, 0.004f));
    ModelPart& ember = model.Part("Ember", {Mould.x, 1.1f, 0});
    ember.Add(material::OrangeLamp, Box(Vec3(0.02f), 0.004f));
    ember.hidden = true;
    model.Part("Pour light", {Mould.x, 1.4f, -0.3f});
    auto lamp = [&](const char* name, Vec3 place, Vec3 size) {
        model.Part(name, place).Add(material::OrangeLamp, Box(size, 0.008f));
    };
    lamp("Dust tower lights", {-1.7f, 1.5f, 1.12f}, {0.06f, 0.6f, 0.03f});
    lamp("Sand tower lights", {-1.7f, 1.5f, -1.12f}, {0.06f, 0.6f, 0.03f});
    lamp("Kiln glow", {0.36f, 1.9f, 0}, {0.03f, 0.4f, 0.4f});
    lamp("Hot band", {0.2f, 1.9f, 0}, {0.06f, 1.12f, 1.12f});
    lamp("Cycle light", {0.95f, 2.98f, 0}, {0.2f, 0.05f, 0.2f});
    for (float side : {-1.0f, 1.0f})
        model.Part(side > 0 ? "Sight dust" : "Sight sand", {-1.95f, 0, side * 1.08f})
            .Add(material::Dust, Drum(0.1f, SightTop - SightBottom, 0.01f), At(0, SightBottom, 0));
    model.onFloor = true;
}

void Dress(SceneObject& root) {
    auto& view = root.Add<VaelStonePressView>();
    view.drum = &PartOf(root, "Drum");
    view.tyreRollers = NumberedParts(root, "Tyre roller");
    view.pinion = &PartOf(root, "Pinion");
    view.bedRollers = NumberedParts(root, "Bed roller");
    view.mould = &PartOf(root, "Mould");
    view.ram = &PartOf(root, "Ram");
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
    view.sightSand = &ShownPart(root, "Sight sand");
    view.sightBottom = SightBottom, view.sightTop = SightTop;
    view.kilnGlow = &ShownPart(root, "Kiln glow");
    view.hotBand = &ShownPart(root, "Hot band");
    view.cycleLight = &ShownPart(root, "Cycle light");
}

} // namespace

void RegisterStonePress() { RegisterModel("Vael/Machines/StonePress", "models/machines", Make, Dress); }
