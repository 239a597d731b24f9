#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/vehicles/VehicleModels.h"
#include "content/models/vehicles/VehicleParts.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"

// An open seat between four wheels. The driver's pose is fixed: hips at y = 1.46, ankles at y = 1.13.

namespace {

constexpr WheelPlan Wheels[] = {{"Front left wheel", {-0.78f, 0.44f, 0.85f}, 28},
                                {"Front right wheel", {0.78f, 0.44f, 0.85f}, 28},
                                {"Rear left wheel", {-0.78f, 0.44f, -0.85f}},
                                {"Rear right wheel", {0.78f, 0.44f, -0.85f}}};
constexpr Vec3 Headlights[] = {{-0.36f, 1.12f, 1.2f}, {0.36f, 1.12f, 1.2f}};
constexpr Vec3 Taillights[] = {{-0.5f, 0.98f, -1.66f}, {0.5f, 0.98f, -1.66f}};
constexpr VehiclePlan Plan{.wheels = Wheels,
                           .wheelRadius = 0.44f,
                           .wheelWidth = 0.34f,
                           .driver = {0, 1.96f, 0.03f},
                           .enclosedCab = false,
                           .cleaningOffset = 1.8f,
                           .cleaningWidth = 2,
                           .hopper = {0, 0.72f, -1.17f},
                           .hopperSize = {0.92f, 0.4f, 0.72f},
                           .readout = {0, 0.95f, -1.62f},
                           .headlights = Headlights,
                           .taillights = Taillights,
                           .headlight = 0.18f};

void Make(Model& model) {
    Coarse coarse(0.005f);
    AddRunningGear(model, Plan);
    ModelPart& body = model.Part("Body");
    Sculpture shell;
    shell.Add(Block({0, 0.83f, 0.05f}, {0.96f, 0.26f, 2.2f}, 0.1f));
    shell.Add(Block({0, 1.06f, 0.95f}, {1.02f, 0.5f, 0.52f}, 0.2f), 0.1f); // the nose
    shell.Seam(Block({0, 0.4f, 0}, {3, 0.84f, 4}, 0), -0.01f, 0.024f);
    body.Add(material::Hull, shell.Mesh(0.026f));
    body.Add(material::Foot, Extrude(Contour::Rectangle({0.9f, 0.6f}, 0.08f), 0.02f, 0.008f),
             At(0, 0.95f, 0.42f)); // for the astronaut's boots
    for (float x : {-0.21f, 0.21f})
        body.Add(material::Rubber, Box({0.2f, 0.014f, 0.36f}, 0.006f), At(x, 0.97f, 0.42f));
    AddVisor(body, {0.34f, 0.12f}, 0.05f, At(0, 1.12f, 1.2f), material::Foot);
    AddLampRims(body, Plan);
    AddOpenSeat(model, body);
    for (const WheelPlan& wheel : Wheels)
        AddFender(body, wheel.centre, 0.55f, 0.4f, wheel.centre.z > 0 ? 25.0f : 10.0f, 165);
    body.Add(material::Hull, Box({1.2f, 0.1f, 0.2f}, 0.03f), At(0, 0.98f, 0.85f));

    AddTank(body, Plan);
    AddRack(body, {0, 1.3f, -1.17f}, {1.24f, 0.92f});
    // A roll bar that also carries a beacon.
    body.Add(material::Hull, Tube(Bent({{-0.52f, 0.95f, -0.62f},
                                        {-0.52f, 2.75f, -0.66f},
                                        {0.52f, 2.75f, -0.66f},
                                        {0.52f, 0.95f, -0.62f}},
                                       0.25f),
                                  0.036f));
    body.Add(material::OrangeLamp, Drum(0.06f, 0.1f, 0.03f), At(0, 2.78f, -0.66f));

    for (int i = 0; i < 2; i++) {
        float x = i ? 0.5f : -0.5f;
        AddBrush(model.Part("Brush " + std::to_string(i + 1), {x, 0.01f, 1.8f}), 0.5f, 0.4f);
        body.Add(material::Foot,
                 Tube(Bent({{x * 0.7f, 0.8f, 1.1f}, {x, 0.78f, 1.55f}, {x, 0.42f, 1.8f}}, 0.15f), 0.04f));
    }
    body.Add(material::Hull, Box({1.5f, 0.1f, 0.16f}, 0.04f), At(0, 0.72f, 1.52f));
    model.Root().SolidBox({0, 0.94f, -0.1f}, {1.1f, 0.72f, 2.6f});
    model.Root().SolidBox({0, 0.7f, 1.8f}, {2, 0.2f, 0.9f});
    FinishVehicle(model);
}

void Dress(SceneObject& root) { DressVehicle(root, Plan); }

} // namespace

void RegisterRideOnSweeper() { RegisterModel("Vael/Vehicles/RideOnSweeper", "models/vehicles", Make, Dress); }
