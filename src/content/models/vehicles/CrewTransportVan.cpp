#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/vehicles/VehicleModels.h"
#include "content/models/vehicles/VehicleParts.h"
#include "engine/graphics/Light.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "rules/numbers/LightBits.h"

// One room with eight seats behind a band of glass: two seats in front, three along each side. Passengers can
// see it from inside.

namespace {

constexpr WheelPlan Wheels[] = {{"Front left wheel", {-1.76f, 0.65f, 1.95f}, 26},
                                {"Front right wheel", {1.76f, 0.65f, 1.95f}, 26},
                                {"Rear left wheel", {-1.76f, 0.65f, -1.65f}},
                                {"Rear right wheel", {1.76f, 0.65f, -1.65f}}};
constexpr Vec3 Headlights[] = {{-1.02f, 1.5f, 3.45f}, {1.02f, 1.5f, 3.45f}};
constexpr Vec3 Taillights[] = {{-1.1f, 1.5f, -2.72f}, {1.1f, 1.5f, -2.72f}};
constexpr float SeatFoot = 1.4f; ///< height of `Seat::foot`, the point from which a seat is built
constexpr VehiclePlan Plan{.wheels = Wheels,
                           .wheelRadius = 0.65f,
                           .wheelWidth = 0.44f,
                           .driver = {-0.658f, SeatFoot + 1, 1.966f},
                           .enclosedCab = false,
                           .headlights = Headlights,
                           .taillights = Taillights,
                           .headlight = 0.26f};
struct Seat {
    Vec3 foot;
    float turn;
};
constexpr Seat Seats[] = {{{-0.658f, SeatFoot, 1.966f}, 0},   {{0.658f, SeatFoot, 1.966f}, 0},
                          {{-1.099f, SeatFoot, 0.868f}, 90},  {{-1.099f, SeatFoot, -0.392f}, 90},
                          {{-1.099f, SeatFoot, -1.652f}, 90}, {{1.099f, SeatFoot, 0.868f}, -90},
                          {{1.099f, SeatFoot, -0.392f}, -90}, {{1.099f, SeatFoot, -1.652f}, -90}};

// The room: z of its ends and its middle, and the heights of its floor, of the windows' lower and upper
// edges, and of its roof.
constexpr float Rear = -2.66f, Nose = 3.4f, Middle = (Rear + Nose) / 2, Floor = 1.12f, Sill = 1.96f,
                Head = 2.82f, Roof = 3.02f;
Contour PlanOf(float inwards) {
    return Contour::Rectangle({3.08f - 2 * inwards, Nose - Rear - 2 * inwards}, 0.62f - inwards)
        .Moved({0, Middle});
}

void AddWalls(ModelPart& body) {
    auto band = [&](const char* paint, float out, float in, float low, float high, float round) {
        body.Add(paint, Extrude(PlanOf(out), high - low, round, std::array{PlanOf(in).Hole()}),
                 At(0, low, 0));
    };
    band(material::Hull, 0, 0.08f, 0.98f, Sill - 0.05f, 0.03f);
    band(material::Orange, -0.012f, 0.06f, Sill - 0.06f, Sill + 0.02f, 0.012f);
    band(material::Window, 0.045f, 0.06f, Sill, Head, 0);
    band(material::Hull, 0, 0.09f, Head, Roof + 0.02f, 0.02f);
    float lane = 1.32f; // height of the lowest of three painted stripes
    for (float high : {0.14f, 0.07f, 0.035f}) {
        band(material::Orange, -0.004f, 0.02f, lane, lane + high, 0);
        lane += high + 0.05f;
    }
    // Posts in the glass. The rear pair is beside the door.
    for (float side : {-1.0f, 1.0f}) {
        for (float z : {2.55f, 1.42f, 0.24f, -0.96f, -2.1f})
            body.Add(material::Foot, Box({0.09f, Head - Sill + 0.04f, 0.12f}, 0.02f),
                     At(side * 1.5f, (Sill + Head) / 2, z));
        body.Add(material::Foot, Box({0.12f, Head - Sill + 0.04f, 0.09f}, 0.02f),
                 At(side * 0.55f, (Sill + Head) / 2, Rear + 0.04f));
    }
    body.Add(material::Hull, Extrude(PlanOf(-0.12f), 0.26f, 0.16f), At(0, Roof, 0));
    AddRoofGear(body, {2.5f, 5}, At(0, Roof + 0.26f, Middle));
    body.Add(material::Foot, Extrude(PlanOf(0.03f), 0.28f, 0.05f), At(0, 0.82f, 0));
    // The door at the back, and the step up to it.
    for (float x : {-0.42f, 0.42f})
        body.Add(material::Orange, Box({0.05f, 0.9f, 0.05f}, 0.018f), At(x, 1.5f, Rear - 0.02f));
    body.Add(material::Foot, Box({1, 0.06f, 0.36f}, 0.02f), At(0, 0.72f, Rear - 0.1f));
    body.Add(material::Orange, Box({0.26f, 0.05f, 0.05f}, 0.018f), At(0, 1.55f, Rear - 0.03f));
}

void AddRoom(ModelPart& room) {
    room.Add(material::Deck, Extrude(PlanOf(0.07f), 0.02f, 0), At(0, Floor - 0.02f, 0));
    room.Add(material::White, Extrude(PlanOf(0.07f), 0.02f, 0), At(0, Roof - 0.02f, 0));
    for (float x : {-0.45f, 0.45f})
        room.Add(material::Lamp, Box({0.08f, 0.02f, 3.6f}, 0.008f), At(x, Roof - 0.03f, -0.4f));
    for (const Seat& seat : Seats) {
        // Hips are 0.33 m in front of `seat.foot` and 0.28 m above it.
        Mat4 at = At(seat.foot) * Turned(Up, seat.turn);
        room.Add(material::Foot, Box({0.42f, 0.36f, 0.4f}, 0.05f), at * At(0, -0.08f, 0.26f));
        room.Add(material::Cloth, Box({0.56f, 0.1f, 0.5f}, 0.045f), at * At(0, 0.13f, 0.3f));
        room.Add(material::Cloth, Box({0.5f, 0.5f, 0.08f}, 0.035f), at * At(0, 0.56f, -0.2f));
        // The frame holds the backrest so far behind the hips that a backpack fits between them.
        for (float x : {-0.21f, 0.21f})
            room.Add(material::Foot,
                     Tube(Bent({{x, 0.06f, 0.3f}, {x, 0.06f, -0.26f}, {x, 0.7f, -0.26f}}, 0.1f), 0.025f), at);
        room.Add(material::Orange, Box({0.5f, 0.06f, 0.09f}, 0.025f), at * At(0, 0.84f, -0.2f));
    }
    AddRack(room, {0, 1.3f, -1.165f}, {1.24f, 0.92f});
    // The dashboard, with two screens.
    room.Add(material::Foot, Box({2.7f, 0.16f, 0.34f}, 0.06f), At(0, 1.86f, 3.02f) * Turned(Right, 14));
    for (float x : {-0.66f, 0.1f})
        room.Add(material::Screen, Box({0.4f, 0.02f, 0.2f}, 0.008f),
                 At(x, 1.95f, 2.97f) * Turned(Right, -40));
}

void Make(Model& model) {
    Coarse coarse(0.005f);
    AddRunningGear(model, Plan);
    ModelPart& body = model.Part("Body");
    AddWalls(body);
    AddRoom(body);
    AddLampRims(body, Plan);
    AddVisor(body, {1.3f, 0.2f}, 0.08f, At(0, 1.5f, Nose), material::Foot); // the nose's grille
    for (const WheelPlan& wheel : Wheels) AddFender(body, wheel.centre, 0.8f, 0.5f, 14, 166);
    for (const WheelPlan& wheel : Wheels)
        body.Add(material::Hull, Box({0.4f, 0.12f, 0.4f}, 0.04f),
                 At(wheel.centre.x * 0.96f, 1.4f, wheel.centre.z));
    for (float x : {-0.5f, 0.0f, 0.5f})
        body.Add(material::Lamp, Box({0.3f, 0.07f, 0.06f}, 0.02f), At(x, Roof + 0.13f, Nose + 0.1f));
    body.Add(material::OrangeLamp, Drum(0.08f, 0.1f, 0.03f), At(1.1f, Roof + 0.25f, -2));

    ModelPart& wheel = model.Part("Steering wheel", {-0.658f, 1.98f, 2.76f});
    Mat4 lean = Turned(Right, -40);
    wheel.Add(material::Dark, Ring(0.2f, 0.02f), lean);
    wheel.Add(material::Orange, Drum(0.045f, 0.03f, 0.01f), lean * At(0, -0.015f, 0));
    wheel.Add(material::Dark, Box({0.38f, 0.014f, 0.03f}, 0.005f), lean);

    model.Root().SolidBox({0, 1.05f, Middle}, {3.1f, 0.2f, Nose - Rear});
    model.Root().SolidBox({0, Roof + 0.1f, Middle}, {3.1f, 0.2f, Nose - Rear});
    for (float x : {-1.5f, 1.5f}) model.Root().SolidBox({x, 2, Middle}, {0.1f, 2, Nose - Rear});
    model.Root().SolidBox({0, 2, Rear + 0.05f}, {3.1f, 2, 0.1f});
    // The nose is thick: otherwise, a thin pole that the van hits would get behind it and hold the van.
    model.Root().SolidBox({0, 2, Nose - 0.25f}, {3.1f, 2, 0.5f});
    FinishVehicle(model);
}

void Dress(SceneObject& root) {
    VaelAuthoredVehicleView& view = DressVehicle(root, Plan);
    view.seatedHip = {-0.658f, SeatFoot + 0.28f, 2.296f};
    view.seatedFoot = {0.14f, Floor + 0.16f, 2.72f}; // ankles are 0.16 m above the soles
    view.steeringGrip = {-0.658f + 0.2f, 2.01f, 2.76f};
    SceneObject& ceiling = SceneObject::Create("Cabin lamp", &root);
    ceiling.SetLocalPosition({0, Roof - 0.6f, 0.3f});
    Light& lamp = ceiling.Add<Light>();
    lamp.colour = Colour::Bytes(255, 240, 222);
    lamp.intensity = 2.2f;
    lamp.range = 3.2f;
    lamp.mask = light_bit::Outside | light_bit::Indoors | light_bit::OwnBody;
}

} // namespace

void RegisterCrewTransportVan() {
    RegisterModel("Vael/Vehicles/CrewTransportVan", "models/vehicles", Make, Dress);
}
