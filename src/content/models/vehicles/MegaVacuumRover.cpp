#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/vehicles/VehicleModels.h"
#include "content/models/vehicles/VehicleParts.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"

namespace {

constexpr WheelPlan Wheels[] = {
    {"Front left wheel", {-1.6f, 0.65f, 1.9f}, 22},  {"Front right wheel", {1.6f, 0.65f, 1.9f}, 22},
    {"Middle left wheel", {-1.6f, 0.65f, -0.1f}},    {"Middle right wheel", {1.6f, 0.65f, -0.1f}},
    {"Rear left wheel", {-1.6f, 0.65f, -2.1f}, -12}, {"Rear right wheel", {1.6f, 0.65f, -2.1f}, -12}};
constexpr Vec3 Headlights[] = {{-0.95f, 1.6f, 2.62f}, {0.95f, 1.6f, 2.62f}};
constexpr Vec3 Taillights[] = {{-1.2f, 1.6f, -3.12f}, {1.2f, 1.6f, -3.12f}};
constexpr VehiclePlan Plan{.wheels = Wheels,
                           .wheelRadius = 0.65f,
                           .wheelWidth = 0.52f,
                           .driver = {0, 2.35f, 1.7f},
                           .enclosedCab = true,
                           .cleaningOffset = 3.5f,
                           .cleaningWidth = 3.7f,
                           .hopper = {0, 1.4f, -1.2f},
                           .hopperSize = {2.2f, 1.3f, 3.2f},
                           .headlights = Headlights,
                           .taillights = Taillights};

void Make(Model& model) {
    AddRunningGear(model, Plan);
    ModelPart& body = model.Part("Body");
    body.Add(material::White, Box({2.5f, 0.7f, 5.6f}, 0.2f), At(0, 1.35f, -0.3f));
    body.Add(material::White, Box({2.2f, 1.5f, 1.9f}, 0.3f), At(0, 2.45f, 1.65f));
    model.Part("Roller 1", {0, 0.36f, 3.5f})
        .Add(material::Bristle, Drum(0.36f, 3.7f, 0.03f), Turned(Forward, 90) * At(0, -1.85f, 0));
    for (int i = 0; i < 2; i++) {
        float x = i ? 0.8f : -0.8f;
        model.Part("Hose " + std::to_string(i + 1))
            .Add(material::Rubber, Hose(Flowing({{x, 1.0f, 3.2f},
                                                 {x * 1.3f, 1.5f, 2.9f},
                                                 {x * 1.5f, 2.1f, 1.6f},
                                                 {x * 1.3f, 2.3f, 0.4f}}),
                                        0.14f, 0.06f));
    }
    body.SolidBox({0, 1.4f, -0.3f}, {2.5f, 0.8f, 5.6f});
    body.SolidBox({0, 2.5f, 1.65f}, {2.2f, 1.5f, 1.9f});
    body.SolidBox({0, 2.3f, -1.3f}, {2.4f, 1.2f, 3.5f});
    body.SolidBox({0, 1.05f, 3.4f}, {3.9f, 0.36f, 0.8f});
    model.onFloor = true;
}

void Dress(SceneObject& root) {
    auto& view = DressVehicle(root, Plan);
    for (auto& part : NumberedParts(root, "Hose")) {
        float x = part->Name().back() == '2' ? 0.8f : -0.8f;
        view.hoses.push_back(
            {part,
             Flowing(
                 {{x, 1.0f, 3.2f}, {x * 1.3f, 1.5f, 2.9f}, {x * 1.5f, 2.1f, 1.6f}, {x * 1.3f, 2.3f, 0.4f}}),
             {}});
        auto& hose = view.hoses.back();
        hose.envelope.assign(hose.path.size(), 1);
        hose.envelope.front() = hose.envelope.back() = 0;
    }
}

} // namespace

void RegisterMegaVacuumRover() {
    RegisterModel("Vael/Vehicles/MegaVacuumRover", "models/vehicles", Make, Dress);
}
