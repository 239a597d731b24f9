#include "play/map/VaelWaypoints.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Scalar.h"
#include "world/VaelWorld.h"
#include "world/map/WorldWaypoints.h"

namespace {

constexpr float BeamHeight = 150;
// A beam's width in metres, for each metre from the camera to its middle; and its least and greatest width
constexpr float WidthAMetre = 0.012f, Thinnest = 0.5f, Widest = 30;

} // namespace

void VaelWaypoints::OnStart() {
    world = Object().Get<VaelWorld>();
    material = std::make_shared<Material>("Vael/WaypointBeam");
}

void VaelWaypoints::Sync() {
    auto waypoints = world->waypoints.Waypoints();
    while (beams.size() < waypoints.size()) {
        auto& beam = SceneObject::Create("Waypoint", &Object()).Add<LineRenderer>();
        beam.SetMaterial(material);
        beam.options.receiveShadows = false;
        beams.push_back(beam);
    }
    for (size_t i = 0; i < beams.size(); i++) {
        beams[i]->SetEnabled(i < waypoints.size());
        if (i >= waypoints.size()) continue;
        Vec3 foot = world->waypoints.GroundAt(waypoints[i]);
        beams[i]->points = {foot, foot + waypoints[i].direction * BeamHeight};
    }
}

void VaelWaypoints::Update() {
    const Camera* eye = Camera::Main();
    if (!world || !eye) return;
    int revision = world->waypoints.WaypointRevision();
    if (std::exchange(shown, revision) != revision) Sync();
    for (const Ref<LineRenderer>& beam : beams) {
        if (!beam->Enabled()) continue;
        Vec3 middle = (beam->points[0] + beam->points[1]) / 2.0f;
        beam->width = Clamp(WidthAMetre * Distance(eye->Object().Position(), middle), Thinnest, Widest);
    }
}
