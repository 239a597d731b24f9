#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/vehicles/VehicleModels.h"
#include "content/models/vehicles/VehicleParts.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"

// Eight seats: two ahead, three along each side. Their feet stand on y 1.4.

namespace {

constexpr WheelPlan Wheels[] = {{"Front left wheel", {-1.35f, 0.65f, 1.9f}, 26},
                                {"Front right wheel", {1.35f, 0.65f, 1.9f}, 26},
                                {"Rear left wheel", {-1.35f, 0.65f, -1.8f}},
                                {"Rear right wheel", {1.35f, 0.65f, -1.8f}}};
constexpr Vec3 Headlights[] = {{-0.95f, 1.55f, 3.3f}, {0.95f, 1.55f, 3.3f}};
constexpr Vec3 Taillights[] = {{-1.1f, 1.55f, -2.72f}, {1.1f, 1.55f, -2.72f}};
constexpr float Floor = 1.4f;
constexpr VehiclePlan Plan{.wheels = Wheels,
                           .wheelRadius = 0.65f,
                           .wheelWidth = 0.5f,
                           .driver = {-0.658f, Floor + 1, 1.966f},
                           .enclosedCab = true,
                           .headlights = Headlights,
                           .taillights = Taillights};
struct Seat {
    Vec3 foot;
    float turn;
};
constexpr Seat Seats[] = {{{-0.658f, Floor, 1.966f}, 0},   {{0.658f, Floor, 1.966f}, 0},
                          {{-1.099f, Floor, 0.868f}, 90},  {{-1.099f, Floor, -0.392f}, 90},
                          {{-1.099f, Floor, -1.652f}, 90}, {{1.099f, Floor, 0.868f}, -90},
                          {{1.099f, Floor, -0.392f}, -90}, {{1.099f, Floor, -1.652f}, -90}};

void Make(Model& model) {
    AddRunningGear(model, Plan);
    ModelPart& body = model.Part("Body");
    body.Add(material::White, Box({3, 0.4f, 5.9f}, 0.15f), At(0, 1.15f, 0.3f));
    body.Add(material::White, Box({3, 0.1f, 5.6f}, 0.04f), At(0, 3.3f, 0.2f));
    for (const Seat& seat : Seats)
        body.Add(material::Cloth, Box({0.5f, 0.4f, 0.4f}, 0.08f),
                 At(seat.foot) * Turned(Up, seat.turn) * At(0, 0.2f, 0));
    body.SolidBox({0, 1.15f, 0.3f}, {3, 0.5f, 5.9f});
    body.SolidBox({0, 3.3f, 0.2f}, {3, 0.12f, 5.6f});
    for (float x : {-1.5f, 1.5f}) body.SolidBox({x, 2.3f, 0.2f}, {0.1f, 2, 5.6f});
    body.SolidBox({0, 2.3f, -2.6f}, {3, 2, 0.1f});
    body.SolidBox({0, 2.3f, 3.1f}, {3, 2, 0.1f});
    model.onFloor = true;
}

void Dress(SceneObject& root) { DressVehicle(root, Plan); }

} // namespace

void RegisterCrewTransportVan() {
    RegisterModel("Vael/Vehicles/CrewTransportVan", "models/vehicles", Make, Dress);
}
