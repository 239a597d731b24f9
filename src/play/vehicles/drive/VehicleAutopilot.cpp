#include "play/vehicles/drive/VehicleAutopilot.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "world/VaelWorld.h"

VehicleControls VehicleAutopilot::Steer(const VaelPrototypeVehicle& vehicle) {
    // In metres. The vehicle turns while it is farther than `Farthest` from where the autopilot was switched
    // on. To find obstacles, a ball with the radius `ProbeRadius` is sent `ProbeLength` ahead, at
    // `ProbeHeight` above the ground.
    constexpr float Farthest = 14, ProbeHeight = 0.75f, ProbeRadius = 0.55f, ProbeLength = 2.6f;
    constexpr float Wheel = 0.85f;
    constexpr double TurnSeconds = 2;
    const VaelWalker* player = LocalPlayer();
    if (player && (player->UIBlocked() || player->Building())) return {.brake = true};
    const SceneObject& object = vehicle.Object();
    DVec3 from = object.ExactPosition() + DVec3(object.UpAxis() * ProbeHeight);
    RayHit hit;
    auto others = [&](const Collider& collider) { return !collider.Object().IsUnder(object); };
    if (ShapeCast(QueryShape::Sphere(from, ProbeRadius), object.ForwardAxis(), ProbeLength, hit,
                  {.layers = 1}, others))
        turnUntil = Time::Now() + TurnSeconds;
    bool turns = Time::Now() < turnUntil || Distance(object.ExactPosition(), home) > double(Farthest);
    return {.throttle = 1, .steer = turns ? Wheel : 0, .work = true};
}
