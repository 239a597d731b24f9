#include "content/kit/ModelLibrary.h"
#include "content/kit/Shapes.h"
#include "content/models/Dressing.h"
#include "content/models/trials/TrialParts.h"
#include "content/models/vehicles/VehicleParts.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"

using namespace material;
using Work = VaelPrototypeCatalog::Work;

// All vehicles that players can only try out are the same open rover, in one of three lengths. Most carry
// equipment for their work.

namespace {

struct Chassis {
    float length;
    WheelPlan wheels[4];
    Vec3 headlights[2], taillights[2];
};

constexpr Chassis Of(float length) {
    constexpr float X = 0.78f, Y = 0.44f;
    float z = 0.34f * length, end = length / 2;
    return {length,
            {{"Front left wheel", {-X, Y, z}, 28},
             {"Front right wheel", {X, Y, z}, 28},
             {"Rear left wheel", {-X, Y, -z}},
             {"Rear right wheel", {X, Y, -z}}},
            {{-0.36f, 0.95f, end}, {0.36f, 0.95f, end}},
            {{-0.5f, 0.92f, -end}, {0.5f, 0.92f, -end}}};
}
constexpr Chassis Short = Of(2.8f), Long = Of(3.4f), Longest = Of(3.8f);

const Chassis& ChassisOf(int row) { return row == 16 ? Long : row == 7 || row == 8 ? Longest : Short; }

bool Sweeps(int row) {
    Work work = VaelPrototypeCatalog::Vehicle(row)->work;
    return work == Work::Clean || work == Work::Auto;
}

VehiclePlan PlanOf(int row) {
    const Chassis& chassis = ChassisOf(row);
    return {.wheels = chassis.wheels,
            .wheelRadius = 0.44f,
            .wheelWidth = 0.34f,
            .driver = {0, 1.96f, 0.03f},
            .enclosedCab = false,
            .cleaningOffset = chassis.length * 0.53f + 0.3f,
            .cleaningWidth = Sweeps(row) ? VaelPrototypeCatalog::Vehicle(row)->width : 0,
            .headlights = chassis.headlights,
            .taillights = chassis.taillights,
            .headlight = 0.18f,
            .axles = false};
}

void AddBrushes(Model& model, TrialParts& body, const VehiclePlan& plan) {
    float radius = std::min(plan.cleaningWidth / 4, 0.8f);
    for (int i = 0; i < 2; i++) {
        float x = (i ? 1 : -1) * (plan.cleaningWidth / 2 - radius);
        AddBrush(model.Part("Brush " + std::to_string(i + 1), {x, 0.01f, plan.cleaningOffset}), radius, 0.4f);
        body.Bar(Foot, {x * 0.4f, 0.75f, plan.cleaningOffset - 0.8f}, {x, 0.42f, plan.cleaningOffset}, 0.05f);
    }
}

/// Adds a bucket, or the fork on which a lift carries its capsules.
void AddArm(Model& model, bool fork) {
    ModelPart& part = model.Part("Work arm", {0, 0.9f, 1.35f});
    TrialParts arm(part);
    for (float x : {-0.5f, 0.5f}) arm.Bar(Orange, {x, 0, 0}, {x, 0.05f, 1.1f}, 0.06f);
    float thick = fork ? 0.1f : 0.45f;
    arm.Block(Metal, {0, -0.1f, 1.15f}, {1.25f, thick, 0.65f});
    if (fork) model.Part("Cargo place", {0, -0.05f, 1.15f}, Quat(1, 0, 0, 0), &part);
}

void AddLoad(Model& model, TrialParts& body, int row) {
    switch (row) {
    case 3:
    case 18:
        body.Bar(Metal, {-0.58f, 1, -0.8f}, {-0.58f, 2.5f, -0.8f}, 0.04f);
        return body.Block(Screen, {-0.58f, 2.5f, -0.8f}, {0.3f, 0.2f, 0.08f});
    case 11:
    case 17:
        return body.Can(row == 17 ? Orange : White, {0, 1.4f, -0.95f}, 0.42f, 0.7f);
    case 12:
    case 13:
    case 14:
    case 15:
        return AddArm(model, VaelPrototypeCatalog::Vehicle(row)->work == Work::Lift);
    case 16:
        body.Block(Hull, {0, 1.5f, -1.15f}, {1.3f, 0.9f, 1});
        return body.Block(Orange, {0, 1.97f, -1.15f}, {1.32f, 0.08f, 1.02f});
    default:
        break;
    }
}

void Make(Model& model, int row) {
    Coarse coarse(0.005f);
    VehiclePlan plan = PlanOf(row);
    float length = ChassisOf(row).length;
    AddRunningGear(model, plan);
    ModelPart& part = model.Part("Body");
    TrialParts body(part);
    body.Block(Foot, {0, 0.65f, 0}, {1.1f, 0.25f, length - 0.1f});
    body.Block(Hull, {0, 0.86f, 0}, {1.2f, 0.24f, length - 0.2f});
    body.Block(Hull, {0, 1.1f, length * 0.36f}, {1.1f, 0.42f, 0.5f});
    body.Block(Orange, {0, 1.0f, length * 0.36f}, {1.12f, 0.08f, 0.52f});
    body.Block(Foot, {0, 1.26f, -1.05f}, {1.2f, 0.06f, 0.78f}); // where capsules stand
    body.Block(Hull, {0, 1.1f, -1.05f}, {1.1f, 0.3f, 0.7f});
    bool tracked = row == 9 || row == 13 || row == 18;
    for (float side : {-1.0f, 1.0f}) {
        if (tracked) body.Block(Rubber, {0.78f * side, 0.44f, 0}, {0.28f, 0.5f, 0.6f * length});
    }
    AddLampRims(part, plan);
    AddOpenSeat(model, part);
    AddLoad(model, body, row);
    if (Sweeps(row)) AddBrushes(model, body, plan);
    model.Root().SolidBox({0, 0.98f, 0}, {1.2f, 0.6f, length});
    FinishVehicle(model);
}

template <int Row> void Register() {
    if (!VaelPrototypeCatalog::AuthoredPrefab(Row).empty()) return;
    RegisterModel(
        VaelPrototypeCatalog::TrialModel(1, Row), "models/trials models/vehicles",
        [](Model& model) { Make(model, Row); }, [](SceneObject& root) { DressVehicle(root, PlanOf(Row)); });
}

template <int... Row> void RegisterAll(std::integer_sequence<int, Row...>) { (Register<Row>(), ...); }

} // namespace

void RegisterTrialVehicles() { RegisterAll(std::make_integer_sequence<int, 20>()); }
