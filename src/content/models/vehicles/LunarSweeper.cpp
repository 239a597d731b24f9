#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/vehicles/VehicleModels.h"
#include "content/models/vehicles/VehicleParts.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"

// A closed cab, an open rack behind it, the hopper at the back, and three brushes in front.

namespace {

constexpr WheelPlan Wheels[] = {{"Front left wheel", {-1.18f, 0.6f, 1.2f}, 26},
                                {"Front right wheel", {1.18f, 0.6f, 1.2f}, 26},
                                {"Rear left wheel", {-1.18f, 0.6f, -1.6f}},
                                {"Rear right wheel", {1.18f, 0.6f, -1.6f}}};
constexpr Vec3 Headlights[] = {{-0.62f, 1.46f, 1.97f}, {0.62f, 1.46f, 1.97f}};
constexpr Vec3 Taillights[] = {{-0.72f, 1.16f, -2.62f}, {0.72f, 1.16f, -2.62f}};
constexpr VehiclePlan Plan{.wheels = Wheels,
                           .wheelRadius = 0.6f,
                           .wheelWidth = 0.48f,
                           .driver = {0, 2.05f, 0.95f},
                           .enclosedCab = true,
                           .cleaningOffset = 2.85f,
                           .cleaningWidth = 2.8f,
                           .hopper = {0, 1.42f, -2.14f},
                           .hopperSize = {1.4f, 0.85f, 0.66f},
                           .readout = {0, 1.8f, -2.52f},
                           .headlights = Headlights,
                           .taillights = Taillights,
                           .headlight = 0.26f};
constexpr float CabFront = 1.86f, CabSide = 0.86f;

void AddCab(ModelPart& body) {
    Sculpture cab;
    cab.Add(Block({0, 2.05f, 0.95f}, {2 * CabSide, 1.36f, 1.82f}, 0.22f));
    cab.Add(Block({0, 1.42f, 1.2f}, {1.74f, 0.52f, 1.5f}, 0.2f), 0.1f); // the nose, for the headlights
    body.Add(material::Hull, cab.Mesh(0.035f));
    AddVisor(body, {1.28f, 0.74f}, 0.24f, At(0, 2.17f, CabFront));
    for (float side : {-1.0f, 1.0f}) {
        AddVisor(body, {0.72f, 0.6f}, 0.18f, At(side * CabSide, 2.2f, 0.74f) * Turned(Up, side * 90),
                 material::Foot);
        body.Add(material::Orange, Box({0.04f, 0.05f, 0.2f}, 0.015f),
                 At(side * (CabSide + 0.015f), 1.72f, 0.42f));
        body.Add(material::Foot, Box({0.26f, 0.06f, 0.6f}, 0.02f), At(side * 0.98f, 0.98f, 0.28f)); // a step
    }
    AddVisor(body, {1.1f, 0.46f}, 0.16f, At(0, 2.3f, 0.04f) * Turned(Up, 180), material::Foot);
    // The edge of the roof shades the visor.
    body.Add(material::Hull, Extrude(Contour::Rectangle({1.96f, 2.24f}, 0.4f), 0.17f, 0.09f),
             At(0, 2.68f, 1.02f) * Turned(Right, 2));
    body.Add(material::Orange, Extrude(Contour::Rectangle({1.8f, 1.96f}, 0.34f), 0.05f, 0.015f),
             At(0, 2.645f, 0.98f));
    AddRoofGear(body, {1.06f, 1.7f}, At(0, 2.85f, 1.02f) * Turned(Right, 2));
    body.Add(material::OrangeLamp, Drum(0.08f, 0.12f, 0.04f), At(0.72f, 2.83f, 0.4f));
    body.Add(material::Metal, Tube(std::array{Vec3(-0.66f, 2.8f, 0.2f), Vec3(-0.7f, 3.35f, 0.1f)}, 0.012f));
    for (float x : {-0.3f, 0.0f, 0.3f})
        body.Add(material::Lamp, Box({0.2f, 0.07f, 0.05f}, 0.015f), At(x, 2.72f, 2.13f));
}

void Make(Model& model) {
    Coarse coarse(0.005f);
    AddRunningGear(model, Plan);
    ModelPart& body = model.Part("Body");
    Sculpture chassis;
    chassis.Add(Block({0, 1.08f, -0.3f}, {1.5f, 0.42f, 4.5f}, 0.12f));
    chassis.Seam(Block({0, 0.6f, 0}, {4, 0.86f, 8}, 0), -0.012f, 0.03f);
    body.Add(material::Foot, chassis.Mesh(0.05f));
    AddCab(body);
    AddLampRims(body, Plan);
    for (const WheelPlan& wheel : Wheels) AddFender(body, wheel.centre, 0.76f, 0.56f, 18, 162);
    for (float z : {1.2f, -1.6f}) body.Add(material::Hull, Box({1.9f, 0.12f, 0.36f}, 0.04f), At(0, 1.32f, z));
    AddRack(body, {0, 1.3f, -1.165f}, {1.36f, 0.92f});
    AddTank(body, Plan);
    AddTankLid(body, Plan);
    for (float x : {-0.55f, 0.55f}) // hoses that carry dust from the brushes back to the hopper
        body.Add(material::Rubber, Hose(Flowing({{x * 0.6f, 0.72f, 2.1f},
                                                 {x * 1.3f, 0.8f, 1.2f},
                                                 {x * 1.62f, 0.86f, 0},
                                                 {x * 1.6f, 1.2f, -1.1f},
                                                 {x * 1.2f, 1.75f, -1.72f}}),
                                        0.085f, 0.15f));
    body.Add(material::Hull, Box({1.7f, 0.3f, 0.12f}, 0.05f), At(0, 1.08f, -2.56f));
    AddWarning(body, {1.2f, 0.16f}, At(0, 1.08f, -2.62f) * Turned(Up, 180));

    // Three brushes on a beam.
    for (int i = 0; i < 3; i++) {
        Vec3 place(0.93f * float(i - 1), 0.01f, i == 1 ? 3.05f : 2.72f);
        AddBrush(model.Part("Brush " + std::to_string(i + 1), place), 0.47f, 0.52f);
        body.Add(material::Foot, Box({0.16f, 0.12f, 0.5f}, 0.04f), At(place.x, 0.68f, place.z - 0.18f));
    }
    body.Add(material::Hull, Box({2.3f, 0.16f, 0.2f}, 0.06f), At(0, 0.74f, 2.42f));
    for (float x : {-0.5f, 0.5f}) {
        body.Add(material::Metal, Tube(std::array{Vec3(x, 1.06f, 1.7f), Vec3(x, 0.76f, 2.42f)}, 0.05f));
        body.Add(material::Orange,
                 Tube(std::array{Vec3(x * 0.6f, 0.9f, 1.8f), Vec3(x * 0.6f, 0.78f, 2.2f)}, 0.07f));
    }
    model.Root().SolidBox({0, 1.2f, -0.3f}, {1.8f, 0.75f, 4.5f});
    model.Root().SolidBox({0, 2.2f, 0.95f}, {1.74f, 1.3f, 1.82f});
    model.Root().SolidBox({0, 1.9f, -2.14f}, {1.6f, 1.1f, 0.8f});
    model.Root().SolidBox({0, 0.92f, 2.75f}, {2.8f, 0.24f, 1.2f});
    FinishVehicle(model);
}

void Dress(SceneObject& root) { DressVehicle(root, Plan); }

} // namespace

void RegisterLunarSweeper() { RegisterModel("Vael/Vehicles/LunarSweeper", "models/vehicles", Make, Dress); }
