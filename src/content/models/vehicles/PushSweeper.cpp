#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/vehicles/VehicleModels.h"
#include "content/models/vehicles/VehicleParts.h"
#include "engine/physics/BoxCollider.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"

// The driver walks behind the sweeper and holds a bow-shaped handle. A capsule travels on a tray above the
// handle.

namespace {

constexpr float GripX = 0.3f, GripY = 1.08f, GripZ = -0.92f;
constexpr WheelPlan Wheels[] = {{"Left wheel", {-0.5f, 0.26f, -0.2f}}, {"Right wheel", {0.5f, 0.26f, -0.2f}}};
constexpr Vec3 Headlights[] = {{-0.27f, 0.66f, 0.5f}, {0.27f, 0.66f, 0.5f}};
constexpr Vec3 Taillights[] = {{-0.3f, 0.55f, -0.5f}, {0.3f, 0.55f, -0.5f}};
constexpr VehiclePlan Plan{.wheels = Wheels,
                           .wheelRadius = 0.26f,
                           .wheelWidth = 0.16f,
                           .driver = {0, 1, -1.42f},
                           .enclosedCab = false,
                           .cleaningOffset = 0.78f,
                           .cleaningWidth = 1.35f,
                           .hopper = {0, 0.62f, -0.02f},
                           .hopperSize = {0.5f, 0.34f, 0.56f},
                           .readout = {0, 0.8f, -0.36f},
                           .headlights = Headlights,
                           .taillights = Taillights,
                           .headlight = 0.13f,
                           .axles = false};

void Make(Model& model) {
    Coarse coarse(0.005f);
    AddRunningGear(model, Plan);
    ModelPart& body = model.Part("Body");
    Sculpture shell;
    shell.Add(Block({0, 0.42f, 0}, {0.78f, 0.3f, 0.98f}, 0.12f));
    shell.Add(Block({0, 0.58f, 0.38f}, {0.74f, 0.26f, 0.2f}, 0.09f), 0.08f); // the face with its lamps
    shell.Seam(Block({0, 0.2f, 0}, {2, 0.4f, 2}, 0), -0.008f, 0.02f);
    body.Add(material::Hull, shell.Mesh(0.02f));
    body.Add(material::Orange, Extrude(Contour::Rectangle({0.66f, 0.7f}, 0.12f), 0.05f, 0.015f),
             At(0, 0.55f, -0.02f));
    AddTank(body, Plan);
    AddLampRims(body, Plan);
    // The roller's cover, on two arms.
    body.Add(material::Hull,
             Sweep(Contour::Rectangle({1.42f, 0.035f}, 0.015f),
                   std::array{Vec3(0, 0.2f, 0.52f), Vec3(0, 0.31f, 0.57f), Vec3(0, 0.385f, 0.68f),
                              Vec3(0, 0.4f, 0.8f), Vec3(0, 0.36f, 0.92f)},
                   0.012f));
    body.Add(material::Orange, Box({1.42f, 0.045f, 0.05f}, 0.018f), At(0, 0.35f, 0.925f));
    for (float x : {-0.7f, 0.7f}) {
        body.Add(material::Foot, Extrude(Contour::Circle(0.2f), 0.03f, 0.01f),
                 At(x, 0.2f, 0.75f) * Turned(Forward, x < 0 ? 90.0f : -90.0f));
        body.Add(material::Dark,
                 Tube(std::array{Vec3(x * 0.5f, 0.42f, 0.3f), Vec3(x * 0.6f, 0.3f, 0.62f)}, 0.03f));
    }
    for (const WheelPlan& wheel : Wheels) AddFender(body, wheel.centre, 0.32f, 0.2f, 15, 165);
    body.Add(material::Dark, Tube(std::array{Vec3(-0.5f, 0.26f, -0.2f), Vec3(0.5f, 0.26f, -0.2f)}, 0.03f));

    // The bow-shaped handle, with a tray for one capsule.
    body.Add(material::Hull, Tube(Bent({{-0.33f, 0.42f, -0.36f},
                                        {-0.33f, GripY, GripZ},
                                        {0.33f, GripY, GripZ},
                                        {0.33f, 0.42f, -0.36f}},
                                       0.1f),
                                  0.022f));
    for (float x : {-1.0f, 1.0f}) {
        body.Add(material::Rubber, RibbedGrip(0.028f, 0.15f),
                 At(x > 0 ? 0.22f : -0.22f, GripY, GripZ) * Turned(Forward, x > 0 ? -90.0f : 90.0f));
        body.Add(material::Dark,
                 Tube(std::array{Vec3(x * 0.33f, 0.84f, -0.715f), Vec3(x * 0.16f, 1.26f, -0.84f)}, 0.016f));
    }
    body.Add(material::Foot, Drum(0.2f, 0.035f, 0.012f), At(0, 1.26f, -0.95f));
    body.Add(material::Rubber, Ring(0.19f, 0.014f), At(0, 1.3f, -0.95f));
    body.Add(material::Orange, Box({0.1f, 0.05f, 0.06f}, 0.015f), At(0, GripY + 0.03f, GripZ));

    ModelPart& roller = model.Part("Roller 1", {0, 0.17f, 0.76f});
    AddRollerBrush(roller, 0.17f, 1.35f);
    model.Root().SolidBox({0, 0.6f, 0}, {0.8f, 0.6f, 0.98f});
    model.Root().SolidBox({0, 0.44f, 0.75f}, {1.38f, 0.16f, 0.36f});
    model.Part("Front support", {0, 0.28f, 0.45f}).SolidBox(Vec3(0), {0.5f, 0.3f, 0.2f});
    model.Part("Left grip", {-GripX, GripY, GripZ});
    model.Part("Right grip", {GripX, GripY, GripZ});
    FinishVehicle(model);
}

void Dress(SceneObject& root) {
    auto& view = DressVehicle(root, Plan);
    view.leftGrip = &PartOf(root, "Left grip");
    view.rightGrip = &PartOf(root, "Right grip");
    // Adds an area that isn't solid, but at which players can aim to use the sweeper.
    auto feel = [&](std::string_view part, Vec3 place, Vec3 size) {
        SceneObject& there = SceneObject::Create(std::string(part), &root);
        there.SetLocalPosition(DVec3(place));
        there.Add<BoxCollider>(Vec3(0), size).SetTrigger(true);
    };
    feel("Roof", {0, 1.02f, -0.02f}, {0.74f, 0.24f, 0.8f});
    feel("Handle", {0, 1.17f, -0.92f}, {0.72f, 0.28f, 0.16f});
}

} // namespace

void RegisterPushSweeper() { RegisterModel("Vael/Vehicles/PushSweeper", "models/vehicles", Make, Dress); }
