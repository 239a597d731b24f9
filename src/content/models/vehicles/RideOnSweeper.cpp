#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/vehicles/VehicleModels.h"
#include "content/models/vehicles/VehicleParts.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"

// An open seat between four wheels. Its driver's pose is given: hips at y 1.46, soles at 0.96.

namespace {

constexpr WheelPlan Wheels[] = {{"Front left wheel", {-0.78f, 0.44f, 0.85f}, 28},
                                {"Front right wheel", {0.78f, 0.44f, 0.85f}, 28},
                                {"Rear left wheel", {-0.78f, 0.44f, -0.85f}},
                                {"Rear right wheel", {0.78f, 0.44f, -0.85f}}};
constexpr Vec3 Headlights[] = {{-0.42f, 1.05f, 1.12f}, {0.42f, 1.05f, 1.12f}};
constexpr Vec3 Taillights[] = {{-0.45f, 1.05f, -1.52f}, {0.45f, 1.05f, -1.52f}};
constexpr VehiclePlan Plan{.wheels = Wheels,
                           .wheelRadius = 0.44f,
                           .wheelWidth = 0.32f,
                           .driver = {0, 1.96f, 0.03f},
                           .enclosedCab = false,
                           .cleaningOffset = 1.75f,
                           .cleaningWidth = 2,
                           .hopper = {0, 0.72f, -0.72f},
                           .hopperSize = {0.9f, 0.45f, 0.5f},
                           .headlights = Headlights,
                           .taillights = Taillights};

void Make(Model& model) {
    AddRunningGear(model, Plan);
    ModelPart& body = model.Part("Body");
    body.Add(material::White, Box({1.1f, 0.4f, 2.5f}, 0.1f), At(0, 0.74f, -0.15f));
    body.Add(material::Cloth, Box({0.56f, 0.3f, 0.5f}, 0.08f), At(0, 1.2f, 0));
    body.Add(material::Dark, Box({1, 0.06f, 0.5f}, 0.02f), At(0, 1.27f, -1.17f));
    model.Part("Steering wheel", {0, 1.82f, 0.6f}).Add(material::Dark, Ring(0.2f, 0.022f));
    for (int i = 0; i < 2; i++)
        model.Part("Brush " + std::to_string(i + 1), {i ? 0.5f : -0.5f, 0.05f, 1.75f})
            .Add(material::Bristle, Drum(0.5f, 0.2f, 0.02f));
    body.SolidBox({0, 0.94f, -0.1f}, {1.1f, 0.72f, 2.6f});
    body.SolidBox({0, 0.68f, 1.75f}, {2, 0.2f, 0.8f});
    model.onFloor = true;
}

void Dress(SceneObject& root) { DressVehicle(root, Plan); }

} // namespace

void RegisterRideOnSweeper() { RegisterModel("Vael/Vehicles/RideOnSweeper", "models/vehicles", Make, Dress); }
