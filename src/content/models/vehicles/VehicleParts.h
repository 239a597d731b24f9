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

// Parts that vehicles share, such as wheels, panes, brushes and racks. The ground is at y = 0, ahead is +z.

struct WheelPlan {
    const char* name; ///< of its part in the model
    Vec3 centre;
    float steer = 0; ///< how far it turns at full steering, in degrees
};

/// A vehicle's measures, which its shape and the game share.
struct VehiclePlan {
    std::span<const WheelPlan> wheels; ///< left and right alternate
    float wheelRadius, wheelWidth;
    Vec3 driver; ///< the middle of the astronaut's body
    bool enclosedCab;
    float cleaningOffset = 0, cleaningWidth = 0;
    Vec3 hopper{0}, hopperSize{0}; ///< the middle of its bottom; without a size, there is no hopper
    Vec3 readout{0};               ///< on the vehicle's back: shows how full the hopper is
    std::span<const Vec3> headlights, taillights;
    float headlight = 0.22f; ///< width of a headlight's glass
    bool axles = true;
};

/// Adds the wheels, the axles, the driver's place and the dust in the hopper.
void AddRunningGear(Model& model, const VehiclePlan& plan);
/// Adds the component that moves the model's parts, and sets it up from the plan. It finds brushes and
/// rollers by their names: "Brush 1", "Roller 1" and so on. Also adds the wheels' colliders and, if there is
/// a hopper, the readout.
VaelAuthoredVehicleView& DressVehicle(SceneObject& root, const VehiclePlan& plan);

/// Adds a mudguard over a wheel at `centre`, from one angle to another, in degrees: 0 points ahead, 90 up.
void AddFender(ModelPart& part, Vec3 centre, float radius, float width, float from, float to);
/// Adds a dark pane in a frame. `at` is on the wall, with +z pointing outwards.
void AddVisor(ModelPart& part, Vec2 size, float corner, const Mat4& at, const char* frame = material::Orange);
/// Adds rims for the lamps, which the game adds itself.
void AddLampRims(ModelPart& part, const VehiclePlan& plan);
/// Adds a round brush that stands on the ground, with its cover.
void AddBrush(ModelPart& part, float radius, float height);
/// Adds a roller brush that lies across the vehicle's width.
void AddRollerBrush(ModelPart& part, float radius, float width);
/// Adds a rack for capsules with a low rail on each side. The capsules stand on `floor`.
void AddRack(ModelPart& part, Vec3 floor, Vec2 size);
/// Adds details to a roof, because the driver sees it all the time: rails, solar cells, a hatch and a box,
/// all up to 0.12 m high. `at` is the middle of the roof's top; `size` is the width and length that they
/// cover.
void AddRoofGear(ModelPart& part, Vec2 size, const Mat4& at);
/// Adds an open seat with the driver's hips at y = 1.46, and the column and steering wheel in front of it.
void AddOpenSeat(Model& model, ModelPart& body);
/// Adds glass walls round the hopper's dust, with posts at the corners and a lid.
void AddTank(ModelPart& part, const VehiclePlan& plan);
/// Adds orange stripes and a hatch to the lid of `AddTank`. Drivers often see that lid, because their camera
/// is behind the vehicle.
void AddTankLid(ModelPart& part, const VehiclePlan& plan);
/// Adds slanted warning stripes to a face. `at` is on the face, with +z pointing outwards.
void AddWarning(ModelPart& part, Vec2 size, const Mat4& at);
/// Call this when the model is complete. It lets the paints of each part be drawn at once (see `OnePaint`),
/// keeps triangles few, and marks the vehicle as standing on the ground.
void FinishVehicle(Model& model);
