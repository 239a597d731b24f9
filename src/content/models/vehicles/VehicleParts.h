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
// ground is at y = 0, ahead is +z.

/// A wheel in the vehicle's plan. The names of steered ones contain "Front", by which the game recognises
/// them.
struct WheelPlan {
    const char* name; ///< never just "Wheel"
    Vec3 centre;
    float steer = 0; ///< degrees when the steering wheel is fully turned
};

/// What is known about a vehicle before it has a shape.
struct VehiclePlan {
    std::span<const WheelPlan> wheels; ///< left and right alternate
    float wheelRadius, wheelWidth;
    Vec3 driver; ///< the middle of the astronaut's body
    bool enclosedCab;
    float cleaningOffset = 0, cleaningWidth = 0;
    Vec3 hopper{0}, hopperSize{0}; ///< the middle of its bottom
    Vec3 readout{0};               ///< on its back: shows how full the hopper is
    std::span<const Vec3> headlights, taillights;
    float headlight = 0.22f; ///< how wide its glass is
    bool axles = true;
};

/// Adds wheels, axles, the driver's place and the hopper's dust.
void AddRunningGear(Model& model, const VehiclePlan& plan);
/// Passes all that, and every numbered "Brush" and "Roller", to the view that it adds.
VaelAuthoredVehicleView& DressVehicle(SceneObject& root, const VehiclePlan& plan);

/// A mudguard over a wheel at `centre`, from one angle to another; 0 points ahead, 90 up.
void AddFender(ModelPart& part, Vec3 centre, float radius, float width, float from, float to);
/// A dark pane in an orange frame, on a wall; `at` is on the wall, with +z pointing outwards.
void AddVisor(ModelPart& part, Vec2 size, float corner, const Mat4& at, const char* frame = material::Orange);
/// Rims for the lamps that code adds.
void AddLampRims(ModelPart& part, const VehiclePlan& plan);
/// A round brush that stands on the ground, below its cover.
void AddBrush(ModelPart& part, float radius, float height);
/// A brush that lies across the vehicle's width.
void AddRollerBrush(ModelPart& part, float radius, float width);
/// A rack for capsules with a low rail; the capsules stand on `floor`.
void AddRack(ModelPart& part, Vec3 floor, Vec2 size);
/// Details for a roof, which a driver looks at all the time: rails, cells, a hatch and a box. `at` is the
/// middle of the roof's top, `size` its width and length. They add 0.11 m of height.
void AddRoofGear(ModelPart& part, Vec2 size, const Mat4& at);
/// An open seat, hips at y = 1.46, with the column and steering wheel in front of it.
void AddOpenSeat(Model& model, ModelPart& body);
/// Glass walls round the hopper's dust, with posts at the corners and a lid.
void AddTank(ModelPart& part, const VehiclePlan& plan);
/// Lanes and a hatch on that lid, which a driver sees from behind.
void AddTankLid(ModelPart& part, const VehiclePlan& plan);
/// Slanted warning stripes on a face; `at` is on the face, with +z pointing outwards.
void AddWarning(ModelPart& part, Vec2 size, const Mat4& at);
/// Joins the paints and keeps the number of triangles low.
void FinishVehicle(Model& model);
