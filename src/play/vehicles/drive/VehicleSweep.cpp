#include "play/vehicles/drive/VehicleSweep.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "play/tools/hand/VaelBrushDust.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/VaelWorld.h"
#include "world/dust/strokes/ToolStroke.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr double StrokeGap = 0.1;   // seconds between two strokes
constexpr float EdgeWidth = 0.035f; // metres; width of the lane's soft edge
// A stroke is at most as long as the vehicle drives in this many seconds at full speed, plus this many
// metres. If the vehicle has moved farther, it was placed elsewhere, and a new lane begins.
constexpr float LongestSeconds = 0.3f, Slack = 1;
constexpr float CollectingFades = 2.5f; // how fast `Collecting` falls, per second

} // namespace

void VehicleSweep::Step(VaelPrototypeVehicle& vehicle, bool working) {
    cleaning = working && vehicle.Grounded() && vehicle.Upright() && !vehicle.DustFull();
    collecting = MoveTowards(collecting, 0, CollectingFades * Time::Delta());
    if (!cleaning) laneBegun = false;
    if (!cleaning || Time::Now() < nextStroke) return;
    nextStroke = Time::Now() + StrokeGap;
    Stroke(vehicle);
}

void VehicleSweep::Stroke(VaelPrototypeVehicle& vehicle) {
    VaelWorld& world = *vehicle.World();
    const SceneObject& object = vehicle.Object();
    const VaelAuthoredVehicleView& view = *vehicle.View();
    Vec3 intake = object.PointToWorld({0, 0, view.cleaningOffset}), right = object.RightAxis();
    intake = world.ground.Terrain()->SurfacePoint(Normalize(intake));
    float longest = vehicle.TopSpeed() * vehicle.factors.boost * LongestSeconds + Slack;
    if (!laneBegun || Distance(intake, last) > longest) {
        last = intake;
        lastRight = right;
    }

    float width = vehicle.CleaningWidth();
    ToolStroke stroke;
    stroke.source = int(vehicle.Number());
    stroke.shape = {.from = last,
                    .to = intake,
                    .fromRight = lastRight,
                    .toRight = right,
                    .push = object.ForwardAxis(),
                    .width = width,
                    .depth = vehicle.Spec().depth,
                    .dose = 1,
                    .edge = EdgeWidth};
    stroke.inventory = vehicle.Player();
    stroke.storage = vehicle.Storage();
    stroke.cleaned = [driver = Ref<VaelPrototypeVehicle>(vehicle), intake, width](int cells,
                                                                                  double kilograms) {
        if (cells > 0 && kilograms > 0 && driver && driver->Running())
            driver->sweep.Collected(*driver, intake, width);
    };
    if (!world.strokes.Queue(stroke)) return; // next time, a lane that has begun goes on from `last`
    last = intake;
    lastRight = right;
    laneBegun = true;
}

void VehicleSweep::Collected(const VaelPrototypeVehicle& vehicle, Vec3 at, float width) {
    collecting = 1;
    const SceneObject& object = vehicle.Object();
    if (auto* puffs = object.Get<VaelBrushDust>())
        puffs->EmitContact(at, Normalize(at), object.RightAxis(), object.ForwardAxis(), width,
                           vehicle.Spec().depth);
}
