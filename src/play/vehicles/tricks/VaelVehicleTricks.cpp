#include "play/vehicles/tricks/VaelVehicleTricks.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/tricks/VaelTrickEffects.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldMoney.h"

namespace {
// A landing is judged between `Settle` and `Decide` seconds after touching down.
constexpr double Settle = 0.35, Decide = 0.9;
} // namespace

void VaelVehicleTricks::PhysicsStep() {
    const auto& vehicle = *Object().Get<VaelPrototypeVehicle>();
    if (!vehicle.IsDriven() || vehicle.Flipping()) {
        phase = Phase::Ground;
        return;
    }
    bool off = vehicle.OffGround();
    switch (phase) {
    case Phase::Ground:
        if (!off) return;
        trick = {};
        flew = false;
        turns = 0;
        phase = Phase::Air;
        return Fly();
    case Phase::Air:
        if (off) return Fly();
        phase = flew ? Phase::Landing : Phase::Ground;
        landedAt = Time::Now();
        return;
    case Phase::Landing:
        if (off) Fly();
        if (vehicle.InAir())
            phase = Phase::Air; // it only bounced
        else
            Judge();
    }
}

void VaelVehicleTricks::Fly() {
    flew |= Object().Get<VaelPrototypeVehicle>()->InAir();
    Vec3 turned =
        Object().DirectionToLocal(Object().Get<Body>()->Spin()) * (Time::PhysicsDelta() * RadiansToDegrees);
    trick.pitch += turned.x;
    trick.yaw += turned.y;
    trick.roll += turned.z;
    trick.air += Time::PhysicsDelta();
    if (trick.Turns() <= turns) return;
    turns = trick.Turns();
    if (VaelWalker* player = LocalPlayer())
        player->Object().GetOrAdd<VaelTrickEffects>().Turned(turns, trick.Name(false));
}

void VaelVehicleTricks::Judge() {
    const auto& vehicle = *Object().Get<VaelPrototypeVehicle>();
    double since = Time::Now() - landedAt;
    if (since < Settle) return;
    bool clean = vehicle.Grounded() && vehicle.Upright();
    if (!clean && since < Decide && !vehicle.Overturned()) return;
    phase = Phase::Ground;
    VaelWalker* player = LocalPlayer();
    if (!player) return;
    auto& effects = player->Object().GetOrAdd<VaelTrickEffects>();
    std::string name = trick.Name(true);
    if (!clean) {
        if (trick.Attempted()) effects.Wipeout(Object().ExactPosition());
    } else if (!name.empty()) {
        vehicle.World()->money.PayTrick(vehicle.Player(), trick.Pay());
        effects.Landed(Object().ExactPosition(), name, trick.Pay());
    }
}
