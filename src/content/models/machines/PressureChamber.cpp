#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/machines/MachineMaterials.h"
#include "content/models/machines/MachineModels.h"
#include "content/models/machines/MachineParts.h"
#include "play/conveyors/machines/VaelPressureChamberView.h"
#include "screens/conveyors/VaelProductionInteraction.h"

// A round vessel, bolted shut, between a belt that brings dust at −z and one that takes sand away at +z. Its
// gauges face +x.

namespace {

constexpr float SightBottom = 1.183f, SightTop = 1.817f, Radius = 0.88f;
constexpr float Front = 1.24f; // x of the panel with the gauges
constexpr Vec2 Housing(2.3f, 1.9f);

const Mat4 Panel = At(Front, 0, 0) * Turned(Up, 90); // x runs to −z, y up, z out

void AddVessel(ModelPart& body) {
    auto lathe = [&](const char* paint, std::initializer_list<Contour::Corner> profile) {
        body.Add(paint, Lathe(Contour::Profile(profile)));
    };
    lathe(material::Hull,
          {{Radius, 1.3f}, {Radius, 1.86f, 0.05f}, {Radius + 0.09f, 1.88f, 0.02f}, {Radius + 0.09f, 1.95f}});
    lathe(material::Orange, {{Radius + 0.07f, 1.95f}, {Radius + 0.07f, 2.01f}});
    lathe(material::Hull, {{Radius + 0.09f, 2.01f},
                           {Radius + 0.09f, 2.08f, 0.02f},
                           {Radius - 0.02f, 2.1f, 0.02f},
                           {0.72f, 2.34f, 0.3f},
                           {0, 2.46f}});
    for (int i = 0; i < 16; i++) // bolts that hold 250 MPa
        body.Add(material::Metal, Bolt(0.03f), Turned(Up, 22.5f * float(i)) * At(Radius + 0.035f, 2.078f, 0));
}

void AddBodyOf(ModelPart& body, float bottom) {
    if (bottom <= 0) {
        AddFoot(body, {2.6f, 2.2f});
        bottom = FootHeight - 0.02f;
    }
    body.Add(material::Hull, Rimmed(Extrude(Contour::Rectangle(Housing, 0.5f), 1.34f - bottom, 0.06f), 0.3f),
             At(0, bottom, 0));
    body.Add(material::Orange, Extrude(Contour::Rectangle(Housing + Vec2(0.04f), 0.52f), 0.07f, 0.012f),
             At(0, 1.16f, 0));
    AddVessel(body);
    AddPort(body, At(0, 0, 1.05f));
    AddPort(body, Turned(Up, 180) * At(0, 0, 1.05f));

    // The panel, which gets a dial between two columns of lamps, and a sight glass at each side.
    Contour panel = Contour::Rectangle({1.12f, 1.02f}, 0.16f);
    body.Add(material::Foot, Upright(panel, 0.16f, 0.04f), Panel * At(0, 1.5f, -0.2f));
    body.Add(material::Foot, Upright(panel, 0, 0), Panel * At(0, 1.5f, -0.2f) * Turned(Up, 180));
    AddDial(body, 0.2f, Panel * At(0, 1.66f, -0.03f));
    for (float side : {-1.0f, 1.0f})
        AddSightGlass(body, {Front - 0.08f, 0, side * 0.66f}, SightBottom, SightTop, 0.07f);
    body.Add(material::Rubber, Hose(Flowing({{0.3f, 2.3f, 0.6f},
                                             {0.75f, 2.45f, 0.75f},
                                             {1.12f, 2.2f, 0.66f},
                                             {Front - 0.08f, 1.88f, 0.66f}}),
                                    0.035f, 0.055f));
    body.Add(material::Dark, Drum(0.14f, 0.1f, 0.02f), At(-0.35f, 2.36f, 0.2f)); // below the relief cap
}

void Make(Model& model) {
    Coarse coarse(0.004f);
    for (bool raised : {false, true}) {
        ModelPart& body = model.Part(raised ? "Model raised" : "Model");
        body.hidden = raised;
        AddBodyOf(body, raised ? 0.45f : 0.0f);
    }
    AddLegs(model, Housing);
    model.Root().SolidBox({0, 0.7f, 0}, {2.5f, 1.4f, 2.1f});
    model.Root().SolidBox({0, 1.9f, 0}, {1.8f, 1.1f, 1.8f});

    Quat out = AxisTurn(Up, 90);
    auto onPanel = [](float x, float y, float z) { return TransformPoint(Panel, {x, y, z}); };
    model.Part("Needle", onPanel(0, 1.66f, 0.03f), out * AxisTurn(Forward, -120))
        .Add(material::Orange, Box({0.016f, 0.17f, 0.008f}, 0.003f), At(0, 0.065f, 0));
    model.Part("Relief cap", {-0.35f, 2.46f, 0.2f}).Add(material::Orange, Drum(0.11f, 0.07f, 0.025f));
    ModelPart& stroke = model.Part("Stroke indicator", {-1.12f, 1.62f, 0});
    stroke.Add(material::Metal, Drum(0.045f, 0.34f, 0.01f), Turned(Forward, 90) * At(0, -0.1f, 0));
    stroke.Add(material::Orange, Drum(0.07f, 0.05f, 0.015f), Turned(Forward, 90) * At(0, 0.16f, 0));
    ModelPart& lever = model.Part("Valve lever", {0.62f, 2.14f, -0.62f});
    lever.Add(material::Metal, Drum(0.04f, 0.12f, 0.01f), At(0, -0.04f, 0));
    lever.Add(material::Orange, Box({0.045f, 0.03f, 0.32f}, 0.012f), At(0, 0.09f, 0.12f));

    auto lamps = [&](const char* name, float x, float y, const MeshData& row) {
        model.Part(name, onPanel(x, y, -0.035f), out).Add(material::LevelLamps, row);
    };
    lamps("Intake lights", 0.36f, 1.58f, LampRow(8, {0.07f, 0.045f}, 0.02f));
    lamps("Output lights", -0.36f, 1.58f, LampRow(8, {0.07f, 0.045f}, 0.02f));
    lamps("Pressure lights", 0, 1.34f, LampRow(10, {0.04f, 0.05f}, 0.012f, false));
    auto lamp = [&](const char* name, float x) {
        model.Part(name, onPanel(x, 1.18f, -0.035f), out)
            .Add(material::OrangeLamp, Drum(0.04f, 0.02f, 0.006f), Turned(Right, 90));
    };
    lamp("Feed light", 0.16f);
    lamp("Vent light", -0.16f);
    model.Part("Status ring", {0, 2.04f, 0}).Add(material::OrangeLamp, Ring(Radius + 0.1f, 0.018f));
    for (float side : {-1.0f, 1.0f})
        model.Part(side < 0 ? "Sight dust" : "Sight sand", {Front - 0.08f, 0, side * 0.66f})
            .Add(material::SightFill, Drum(0.06f, SightTop - SightBottom, 0.004f), At(0, SightBottom, 0));
    FinishMachine(model);
}

void Dress(SceneObject& root) {
    root.Add<VaelProductionInteraction>();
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
    view.sightSand = &SandIn(root);
    view.sightBottom = SightBottom;
    view.sightTop = SightTop;
}

} // namespace

void RegisterPressureChamber() {
    RegisterModel("Vael/Machines/PressureChamber", "models/machines", Make, Dress);
}
