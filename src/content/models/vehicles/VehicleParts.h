#pragma once
#include "content/kit/Model.h"
#include "content/kit/Shapes.h"
#include "content/materials/Materials.h"

#include <span>
#include <string>

namespace engine {
class SceneObject;
}
class VaelAuthoredVehicleView;

// What all vehicles share. The ground is y 0, ahead is +z.

/// A wheel on the vehicle's plan. Steered ones have "Front" in their names, by which the game knows them.
struct WheelPlan {
    const char* name; ///< never just "Wheel"
    Vec3 centre;
    float steer = 0; ///< degrees with the steering wheel turned fully
};

/// What of a vehicle is known before it has a shape.
struct VehiclePlan {
    std::span<const WheelPlan> wheels;
    float wheelRadius, wheelWidth;
    Vec3 driver; ///< the middle of his body
    bool enclosedCab;
    float cleaningOffset = 0, cleaningWidth = 0;
    Vec3 hopper{0}, hopperSize{0}; ///< the middle of its bottom
    std::span<const Vec3> headlights, taillights;
};

/// Adds wheels, the driver's place and the hopper's dust.
void AddRunningGear(Model& model, const VehiclePlan& plan);
/// Hands all that, and every numbered "Brush" and "Roller", to the view that it adds.
VaelAuthoredVehicleView& DressVehicle(SceneObject& root, const VehiclePlan& plan);
