#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/vehicles/VehicleModels.h"
#include "content/models/vehicles/VehicleParts.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"

namespace {

constexpr WheelPlan Wheels[] = {{"Front left wheel", {-1.15f, 0.6f, 1.25f}, 26},
                                {"Front right wheel", {1.15f, 0.6f, 1.25f}, 26},
                                {"Rear left wheel", {-1.15f, 0.6f, -1.5f}},
                                {"Rear right wheel", {1.15f, 0.6f, -1.5f}}};
constexpr Vec3 Headlights[] = {{-0.68f, 1.42f, 1.86f}, {0.68f, 1.42f, 1.86f}};
constexpr Vec3 Taillights[] = {{-0.85f, 1.3f, -2.32f}, {0.85f, 1.3f, -2.32f}};
constexpr VehiclePlan Plan{.wheels = Wheels,
                           .wheelRadius = 0.6f,
                           .wheelWidth = 0.46f,
                           .driver = {0, 2.05f, 0.95f},
                           .enclosedCab = true,
                           .cleaningOffset = 2.8f,
                           .cleaningWidth = 2.8f,
                           .hopper = {0, 1.15f, -1.1f},
                           .hopperSize = {1.4f, 0.85f, 1.9f},
                           .headlights = Headlights,
                           .taillights = Taillights};

void Make(Model& model) {
    AddRunningGear(model, Plan);
    ModelPart& body = model.Part("Body");
    body.Add(material::White, Box({1.8f, 0.7f, 4.1f}, 0.2f), At(0, 1.15f, -0.25f));
    body.Add(material::White, Box({1.7f, 1.4f, 1.7f}, 0.3f), At(0, 2.1f, 0.95f));
    for (int i = 0; i < 3; i++)
        model.Part("Brush " + std::to_string(i + 1), {0.93f * float(i - 1), 0.05f, i == 1 ? 3.0f : 2.75f})
            .Add(material::Bristle, Drum(0.47f, 0.35f, 0.02f));
    body.SolidBox({0, 1.2f, -0.25f}, {1.8f, 0.75f, 4.1f});
    body.SolidBox({0, 2.2f, 0.95f}, {1.7f, 1.3f, 1.7f});
    body.SolidBox({0, 0.92f, 2.85f}, {2.8f, 0.24f, 1});
    model.onFloor = true;
}

void Dress(SceneObject& root) { DressVehicle(root, Plan); }

} // namespace

void RegisterLunarSweeper() { RegisterModel("Vael/Vehicles/LunarSweeper", "models/vehicles", Make, Dress); }
