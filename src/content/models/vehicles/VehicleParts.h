#pragma once
#include "content/kit/Model.h"
#include "content/kit/Sculpture.h"
#include "content/materials/Materials.h"

#include <array>
#include <span>
#include <string>

namespace engine {
class SceneObject;
}
class VaelAuthoredVehicleView;

// What all vehicles share: balloon tyres on white hubs, soft white bodies, visors in orange frames. The
// ground is y 0, ahead is +z.

/// A wheel on the vehicle's plan. Steered ones have "Front" in their names, by which the game knows them.
struct WheelPlan {
    const char* name; ///< never just "Wheel"
    Vec3 centre;
    float steer = 0; ///< degrees with the steering wheel turned fully
};

/// What of a vehicle is known before it has a shape.
struct VehiclePlan {
    std::span<const WheelPlan> wheels; ///< left and right in turn
    float wheelRadius, wheelWidth;
    Vec3 driver; ///< the middle of the astronaut's body
    bool enclosedCab;
    float cleaningOffset = 0, cleaningWidth = 0;
    Vec3 hopper{0}, hopperSize{0}; ///< the middle of its bottom
    Vec3 readout{0};               ///< on its back: the share of dust in the hopper
    std::span<const Vec3> headlights, taillights;
    float headlight = 0.22f; ///< how wide their glass is
    bool axles = true;
};

/// Adds wheels, axles, the driver's place and the hopper's dust.
void AddRunningGear(Model& model, const VehiclePlan& plan);
/// Hands all that, and every numbered "Brush" and "Roller", to the view that it adds.
VaelAuthoredVehicleView& DressVehicle(SceneObject& root, const VehiclePlan& plan);

/// A mudguard over a wheel at `centre`, from one angle to another; 0 is ahead, 90 above.
void AddFender(ModelPart& part, Vec3 centre, float radius, float width, float from, float to);
/// A dark pane in an orange frame, on a wall that `at` stands on with +z outwards.
void AddVisor(ModelPart& part, Vec2 size, float corner, const Mat4& at, const char* frame = material::Orange);
/// Rims for the lamps that code adds.
void AddLampRims(ModelPart& part, const VehiclePlan& plan);
/// A round brush that stands on the ground, below its cover.
void AddBrush(ModelPart& part, float radius, float height);
/// A brush that lies across the vehicle.
void AddRollerBrush(ModelPart& part, float radius, float width);
/// A rack for capsules, with a low rail: its floor is where they stand.
void AddRack(ModelPart& part, Vec3 floor, Vec2 size);
/// What lies on a roof, which a driver looks at all the time: rails, cells, a hatch and a box. `at` is the
/// middle of its top, `size` its width and length. It adds 0.11 m.
void AddRoofGear(ModelPart& part, Vec2 size, const Mat4& at);
/// A seat in the open, hips at y 1.46, with column and steering wheel before it.
void AddOpenSeat(Model& model, ModelPart& body);
/// Walls of glass round the hopper's dust, with posts at its corners and a lid.
void AddTank(ModelPart& part, const VehiclePlan& plan);
/// Lanes and a hatch on that lid: a driver sees it from behind.
void AddTankLid(ModelPart& part, const VehiclePlan& plan);
/// Slanted stripes on a face, which `at` stands on with +z outwards.
void AddWarning(ModelPart& part, Vec2 size, const Mat4& at);
/// Joins the paints and keeps triangles few.
void FinishVehicle(Model& model);
