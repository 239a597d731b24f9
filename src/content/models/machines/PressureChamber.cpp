#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/machines/MachineModels.h"
#include "content/models/machines/MachineParts.h"
#include "play/conveyors/machines/VaelPressureChamberView.h"

namespace {

constexpr float SightBottom = 1.183f, SightTop = 1.817f;

void Make(Model& model) {
    for (bool raised : {false, true}) {
        ModelPart& body = model.Part(raised ? "Model raised" : "Model");
        body.spare = raised;
        float bottom = raised ? 0.45f : 0.0f;
        body.Add(material::Dark, Box({2.6f, 0.7f - bottom, 2.2f}, 0.04f), At(0, (0.7f + bottom) / 2, 0));
        body.Add(material::White, Drum(0.9f, 1.8f, 0.2f), At(0, 0.7f, 0));
        AddPort(body, At(0, 0, 1.1f));
        AddPort(body, Turned(Up, 180) * At(0, 0, 1.1f));
    }
    model.Root().SolidBox({0, 1.25f, 0}, {2.4f, 2.5f, 2.1f});
    model.Part("Needle", {0, 1.9f, -0.98f})
        .Add(material::Orange, Box({0.02f, 0.2f, 0.01f}, 0.004f), At(0, 0.08f, 0));
    model.Part("Relief cap", {0.3f, 2.5f, 0}).Add(material::Orange, Drum(0.1f, 0.08f, 0.02f));
    model.Part("Stroke indicator", {1.2f, 1.4f, 0}).Add(material::Metal, Box({0.2f, 0.06f, 0.06f}, 0.01f));
    model.Part("Valve lever", {-1.1f, 1.5f, -0.4f}).Add(material::Orange, Box({0.05f, 0.05f, 0.36f}, 0.02f));
    auto lamp = [&](const char* name, Vec3 place, Vec3 size) {
        model.Part(name, place).Add(material::OrangeLamp, Box(size, 0.008f));
    };
    lamp("Intake lights", {-0.9f, 1.5f, -0.99f}, {0.06f, 0.6f, 0.03f});
    lamp("Output lights", {0.9f, 1.5f, -0.99f}, {0.06f, 0.6f, 0.03f});
    lamp("Pressure lights", {0, 1.5f, -0.99f}, {0.6f, 0.06f, 0.03f});
    lamp("Feed light", {-0.3f, 0.85f, -1.08f}, {0.08f, 0.08f, 0.03f});
    lamp("Vent light", {0.3f, 0.85f, -1.08f}, {0.08f, 0.08f, 0.03f});
    model.Part("Status ring", {0, 2.45f, 0}).Add(material::OrangeLamp, Ring(0.5f, 0.03f));
    for (float side : {-1.0f, 1.0f})
        model.Part(side < 0 ? "Sight dust" : "Sight sand", {side * 1.05f, 0, -0.5f})
            .Add(material::Dust, Drum(0.1f, SightTop - SightBottom, 0.01f), At(0, SightBottom, 0));
    model.onFloor = true;
}

void Dress(SceneObject& root) {
    auto& view = root.Add<VaelPressureChamberView>();
    view.needle = &PartOf(root, "Needle");
    view.reliefCap = &PartOf(root, "Relief cap");
    view.strokeIndicator = &PartOf(root, "Stroke indicator");
    view.valveLever = &PartOf(root, "Valve lever");
    view.intakeLights = &ShownPart(root, "Intake lights");
    view.outputLights = &ShownPart(root, "Output lights");
    view.pressureLights = &ShownPart(root, "Pressure lights");
    view.feedLight = &ShownPart(root, "Feed light");
    view.statusRing = &ShownPart(root, "Status ring");
    view.ventLight = &ShownPart(root, "Vent light");
    view.sightDust = &ShownPart(root, "Sight dust");
    view.sightSand = &ShownPart(root, "Sight sand");
    view.sightBottom = SightBottom, view.sightTop = SightTop;
}

} // namespace

void RegisterPressureChamber() {
    RegisterModel("Vael/Machines/PressureChamber", "models/machines", Make, Dress);
}
