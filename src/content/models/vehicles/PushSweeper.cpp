#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/vehicles/VehicleModels.h"
#include "content/models/vehicles/VehicleParts.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"

// Its driver walks behind and holds the bow.

namespace {

constexpr float GripX = 0.27f, GripY = 1.08f, GripZ = -0.92f;
constexpr WheelPlan Wheels[] = {{"Left wheel", {-0.48f, 0.24f, -0.2f}},
                                {"Right wheel", {0.48f, 0.24f, -0.2f}}};
constexpr Vec3 Headlights[] = {{-0.3f, 0.62f, 0.52f}, {0.3f, 0.62f, 0.52f}};
constexpr Vec3 Taillights[] = {{-0.3f, 0.5f, -0.5f}, {0.3f, 0.5f, -0.5f}};
constexpr VehiclePlan Plan{.wheels = Wheels,
                           .wheelRadius = 0.24f,
                           .wheelWidth = 0.14f,
                           .driver = {0, 1, -1.35f},
                           .enclosedCab = false,
                           .cleaningOffset = 0.75f,
                           .cleaningWidth = 1.35f,
                           .hopper = {0, 0.42f, 0.02f},
                           .hopperSize = {0.6f, 0.4f, 0.6f},
                           .headlights = Headlights,
                           .taillights = Taillights};

void Make(Model& model) {
    AddRunningGear(model, Plan);
    ModelPart& body = model.Part("Body");
    body.Add(material::White, Box({0.8f, 0.2f, 0.95f}, 0.06f), At(0, 0.36f, 0));
    body.Add(
        material::Dark,
        Tube(Bent({{-0.3f, 0.4f, -0.4f}, {-0.3f, GripY, GripZ}, {0.3f, GripY, GripZ}, {0.3f, 0.4f, -0.4f}},
                  0.08f),
             0.02f));
    model.Part("Roller 1", {0, 0.16f, 0.75f})
        .Add(material::Bristle, Drum(0.16f, 1.35f, 0.02f), Turned(Forward, 90) * At(0, -0.675f, 0));
    body.SolidBox({0, 0.55f, 0}, {0.8f, 0.5f, 0.95f});
    body.SolidBox({0, 0.42f, 0.75f}, {1.35f, 0.16f, 0.36f});
    model.Part("Front support", {0, 0.14f, 0.45f}).SolidBox(Vec3(0), {0.5f, 0.26f, 0.2f});
    model.Part("Left grip", {-GripX, GripY, GripZ}), model.Part("Right grip", {GripX, GripY, GripZ});
    model.onFloor = true;
}

void Dress(SceneObject& root) {
    auto& view = DressVehicle(root, Plan);
    view.leftGrip = &PartOf(root, "Left grip"), view.rightGrip = &PartOf(root, "Right grip");
}

} // namespace

void RegisterPushSweeper() { RegisterModel("Vael/Vehicles/PushSweeper", "models/vehicles", Make, Dress); }
