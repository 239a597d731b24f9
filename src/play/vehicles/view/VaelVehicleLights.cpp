#include "play/vehicles/view/VaelVehicleLights.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"

namespace {

const Colour HeadColour{1, 0.95f, 0.85f}, TailColour{1, 0.12f, 0.07f};
constexpr float Intensity = 30, Range = 28, Cone = 62, InnerCone = 34; // range in metres, cones in degrees
constexpr float Dip = 9; // degrees by which headlights point down
// Metres: how thick the glass is, and the gap between a lamp's place and its glass.
constexpr float GlassDepth = 0.012f, GlassGap = 0.004f;

std::shared_ptr<Material> Glowing(Vec4 light) {
    auto glass = std::make_shared<Material>("Lit");
    glass->Set("_EmissionColor", light);
    return glass;
}
const std::shared_ptr<Material>& HeadGlass() {
    static const auto glass = Glowing({5, 4.6f, 3.8f, 1});
    return glass;
}
const std::shared_ptr<Material>& TailGlass() {
    static const auto glass = Glowing({1.6f, 0.09f, 0.05f, 1});
    return glass;
}

} // namespace

void VaelVehicleLights::OnCreated() {
    const auto& view = *Object().Get<VaelAuthoredVehicleView>();
    rig = SceneObject::CreateInactive("Vehicle lights", &view.Body());
    const std::vector<Vec3>& panes = view.headlightPanes.empty() ? view.headlights : view.headlightPanes;
    for (Vec3 at : panes)
        AddPane(at, Vec3(view.headlightGlass, GlassDepth), view.headlightRound, 0, HeadGlass());
    for (Vec3 at : view.headlights) AddHeadlight(at);
    Vec3 middle(0);
    for (Vec3 at : view.taillights) {
        AddPane(at, Vec3(view.taillightGlass, GlassDepth), false, 180, TailGlass());
        middle += at / float(view.taillights.size());
    }
    if (!view.taillights.empty()) AddTaillight(middle);
    SetFloodlights(0);
}

void VaelVehicleLights::AddPane(Vec3 at, Vec3 size, bool round, float turn,
                                const std::shared_ptr<Material>& glass) {
    SceneObject& pane = SceneObject::Create("Lamp glass", rig);
    Quat facing = AxisTurn(Up, turn);
    Vec3 place = at + facing * Forward * (size.z / 2 + GlassGap);
    if (round) // a cylinder is 2 m high and 1 m across
        pane.SetLocalPose(DVec3(place), facing * AxisTurn(Right, 90), {size.x, size.z / 2, size.x});
    else
        pane.SetLocalPose(DVec3(place), facing, size);
    auto& renderer = pane.Add<MeshRenderer>(round ? Mesh::Cylinder() : Mesh::Cube(), glass);
    renderer.options.castShadows = CastShadows::Off;
}

Light& VaelVehicleLights::AddBeam(const char* name, Vec3 at, Vec3 turn) {
    SceneObject& object = SceneObject::Create(name, rig);
    object.SetLocalPose(DVec3(at), Euler(turn));
    Light& light = object.Add<Light>();
    light.kind = Light::Kind::Spot;
    return light;
}

void VaelVehicleLights::AddHeadlight(Vec3 at) {
    Light& light = AddBeam("Headlight", at + Vec3(0, 0, 0.06f), {Dip, 0, 0});
    light.colour = HeadColour;
    light.besideEye = true; // otherwise the ground in front would be too bright to see anything beyond it
    headlights.emplace_back(light);
}

/// One beam serves all tail lights. With a beam each, one side could stay dark, because the number of lamps
/// that are drawn is limited.
void VaelVehicleLights::AddTaillight(Vec3 at) {
    Light& light = AddBeam("Tail light", at - Vec3(0, 0, 0.03f), {15, 180, 0});
    light.colour = TailColour;
    light.intensity = 0.5f;
    light.range = 3.5f;
    light.angle = 150;
    light.innerAngle = 100;
}

void VaelVehicleLights::Set(bool shine) {
    on = lampSwitch.Shines(shine);
    if (rig) rig->SetActive(on);
}

void VaelVehicleLights::SetFloodlights(int bought) {
    if (bought == level) return;
    level = bought;
    auto more = float(std::max(level, 0));
    for (auto& light : headlights) {
        light->intensity = Intensity * (1 + 0.5f * more);
        light->range = Range * (1 + 0.4f * more);
        light->angle = Cone + 8 * more;
        light->innerAngle = InnerCone + 6 * more;
    }
}
