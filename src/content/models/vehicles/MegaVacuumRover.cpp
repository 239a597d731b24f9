#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/vehicles/VehicleModels.h"
#include "content/models/vehicles/VehicleParts.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"

// Six wheels, a roller nearly as wide as the vehicle, and two hoses, each 0.3 m thick.

namespace {

constexpr WheelPlan Wheels[] = {
    {"Front left wheel", {-1.62f, 0.65f, 1.75f}, 22},  {"Front right wheel", {1.62f, 0.65f, 1.75f}, 22},
    {"Middle left wheel", {-1.62f, 0.65f, -0.15f}},    {"Middle right wheel", {1.62f, 0.65f, -0.15f}},
    {"Rear left wheel", {-1.62f, 0.65f, -2.05f}, -12}, {"Rear right wheel", {1.62f, 0.65f, -2.05f}, -12}};
constexpr Vec3 Headlights[] = {
    {-0.86f, 1.62f, 2.745f}, {-0.56f, 1.62f, 2.745f}, {0.56f, 1.62f, 2.745f}, {0.86f, 1.62f, 2.745f}};
constexpr Vec3 Taillights[] = {{-1.1f, 1.3f, -3.22f}, {1.1f, 1.3f, -3.22f}};
constexpr VehiclePlan Plan{.wheels = Wheels,
                           .wheelRadius = 0.65f,
                           .wheelWidth = 0.54f,
                           .driver = {0, 2.3f, 1.6f},
                           .enclosedCab = true,
                           .cleaningOffset = 3.4f,
                           .cleaningWidth = 3.7f,
                           .hopper = {0, 1.56f, -2.42f},
                           .hopperSize = {2.2f, 1.2f, 1.2f},
                           .readout = {0, 2.1f, -3.08f},
                           .headlights = Headlights,
                           .taillights = Taillights,
                           .headlight = 0.22f};
constexpr float CabFront = 2.6f, CabSide = 1.12f;

std::vector<Vec3> HoseLine(float side) {
    return Flowing({{side * 0.75f, 0.85f, 3.0f},
                    {side * 1.25f, 1.25f, 2.6f},
                    {side * 1.46f, 1.75f, 1.6f},
                    {side * 1.46f, 2.1f, 0.4f},
                    {side * 1.36f, 2.3f, -0.8f},
                    {side * 0.95f, 2.45f, -1.72f}});
}

void AddCab(ModelPart& body) {
    Sculpture cab;
    cab.Add(Block({0, 2.2f, 1.5f}, {2 * CabSide, 1.5f, 2.2f}, 0.3f));
    cab.Add(Block({0, 1.55f, 1.7f}, {2.3f, 0.56f, 2}, 0.22f), 0.1f);
    body.Add(material::Hull, cab.Mesh(0.04f));
    AddVisor(body, {1.62f, 0.8f}, 0.28f, At(0, 2.36f, CabFront));
    for (float side : {-1.0f, 1.0f}) {
        AddVisor(body, {0.78f, 0.66f}, 0.2f, At(side * CabSide, 2.38f, 1.26f) * Turned(Up, side * 90),
                 material::Foot);
        body.Add(material::Orange, Box({0.05f, 0.05f, 0.22f}, 0.015f),
                 At(side * (CabSide + 0.015f), 1.84f, 0.9f));
    }
    AddVisor(body, {1.4f, 0.5f}, 0.18f, At(0, 2.46f, 0.4f) * Turned(Up, 180), material::Foot);
    body.Add(material::Hull, Extrude(Contour::Rectangle({2.5f, 2.62f}, 0.5f), 0.19f, 0.1f),
             At(0, 2.93f, 1.6f) * Turned(Right, 2));
    body.Add(material::Orange, Extrude(Contour::Rectangle({2.32f, 2.34f}, 0.42f), 0.05f, 0.015f),
             At(0, 2.89f, 1.54f));
    AddRoofGear(body, {1.6f, 2}, At(0, 3.12f, 1.6f) * Turned(Right, 2));
    for (float x : {-0.6f, -0.2f, 0.2f, 0.6f})
        body.Add(material::Lamp, Box({0.28f, 0.08f, 0.06f}, 0.02f), At(x, 2.95f, 2.9f));
    for (float x : {-0.95f, 0.95f})
        body.Add(material::OrangeLamp, Drum(0.08f, 0.12f, 0.04f), At(x, 3.1f, 0.7f));
}

void AddHead(Model& model, ModelPart& body) {
    AddRollerBrush(model.Part("Roller 1", {0, 0.36f, 3.4f}), 0.36f, 3.7f);
    // The roller's hood is open towards the ground.
    body.Add(material::Hull,
             Sweep(Contour::Rectangle({3.84f, 0.05f}, 0.022f),
                   std::array{Vec3(0, 0.3f, 2.93f), Vec3(0, 0.55f, 2.97f), Vec3(0, 0.75f, 3.12f),
                              Vec3(0, 0.84f, 3.34f), Vec3(0, 0.8f, 3.6f), Vec3(0, 0.68f, 3.76f)},
                   0.016f));
    body.Add(material::Orange, Box({3.86f, 0.07f, 0.07f}, 0.025f), At(0, 0.665f, 3.78f));
    for (float side : {-1.0f, 1.0f}) {
        body.Add(material::Foot, Extrude(Contour::Circle(0.44f), 0.05f, 0.015f),
                 At(side * 1.9f, 0.42f, 3.36f) * Turned(Forward, side * -90));
        body.Add(material::Hull, Box({0.22f, 0.2f, 1.1f}, 0.06f),
                 At(side * 0.9f, 0.92f, 2.75f) * Turned(Right, 12));
        body.Add(material::Metal,
                 Tube(std::array{Vec3(side * 0.9f, 1.3f, 2.3f), Vec3(side * 0.9f, 0.86f, 3.1f)}, 0.05f));
        body.Add(material::Foot, Drum(0.2f, 0.16f, 0.04f), At(side * 0.75f, 0.78f, 3.0f));
    }
}

void Make(Model& model) {
    Coarse coarse(0.005f);
    AddRunningGear(model, Plan);
    ModelPart& body = model.Part("Body");
    Sculpture chassis;
    chassis.Add(Block({0, 1.18f, -0.3f}, {1.9f, 0.5f, 5.8f}, 0.14f));
    chassis.Seam(Block({0, 0.6f, 0}, {4, 1.06f, 9}, 0), -0.014f, 0.036f);
    body.Add(material::Foot, chassis.Mesh(0.06f));
    AddCab(body);
    AddHead(model, body);
    AddLampRims(body, Plan);
    for (const WheelPlan& wheel : Wheels) AddFender(body, wheel.centre, 0.8f, 0.62f, 22, 158);
    for (float z : {1.75f, -0.15f, -2.05f})
        body.Add(material::Hull, Box({2.7f, 0.14f, 0.4f}, 0.05f), At(0, 1.42f, z));
    AddRack(body, {0, 1.3f, -1.165f}, {1.36f, 0.92f});
    for (float side : {-1.0f, 1.0f}) // walls next to the rack
        body.Add(material::Hull, Box({0.3f, 0.56f, 2.2f}, 0.1f), At(side * 0.92f, 1.62f, -0.7f));
    AddTank(body, Plan);
    AddTankLid(body, Plan);
    body.Add(material::Hull, Box({2.2f, 0.36f, 0.14f}, 0.06f), At(0, 1.25f, -3.16f));
    AddWarning(body, {1.8f, 0.2f}, At(0, 1.25f, -3.23f) * Turned(Up, 180));
    for (int i = 0; i < 2; i++) {
        float side = i ? 1.0f : -1.0f;
        model.Part("Hose " + std::to_string(i + 1)).Add(material::Rubber, Hose(HoseLine(side), 0.15f, 0.17f));
        body.Add(material::Foot, Drum(0.19f, 0.14f, 0.03f),
                 At(side * 0.95f, 2.42f, -1.78f) * Turned(Right, 90));
        // A clamp that holds the hose.
        body.Add(material::Orange, Box({0.12f, 0.4f, 0.08f}, 0.02f), At(side * 1.34f, 2.0f, 0.9f));
    }
    model.Root().SolidBox({0, 1.4f, -0.3f}, {2.4f, 0.8f, 5.8f});
    model.Root().SolidBox({0, 2.4f, 1.5f}, {2.3f, 1.4f, 2.2f});
    model.Root().SolidBox({0, 2.2f, -2.42f}, {2.4f, 1.5f, 1.4f});
    model.Root().SolidBox({0, 1.05f, 3.35f}, {3.84f, 0.36f, 0.9f});
    FinishVehicle(model);
}

void Dress(SceneObject& root) {
    auto& view = DressVehicle(root, Plan);
    for (auto& part : NumberedParts(root, "Hose")) {
        auto& hose = view.hoses.emplace_back();
        hose.part = part;
        hose.path = HoseLine(view.hoses.size() == 1 ? -1.0f : 1.0f);
        hose.envelope.assign(hose.path.size(), 1);
        hose.envelope.front() = hose.envelope.back() = 0; // the ends don't swell
    }
}

} // namespace

void RegisterMegaVacuumRover() {
    RegisterModel("Vael/Vehicles/MegaVacuumRover", "models/vehicles", Make, Dress);
}
