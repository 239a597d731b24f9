#include "play/vehicles/garage/VaelGarageLights.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/maths/Scalar.h"
#include "play/culling/VaelInteriorLit.h"
#include "play/vehicles/garage/VaelGarage.h"
#include "rules/numbers/LightBits.h"

#include <algorithm>

namespace {

// The lamps burn while the camera is within `OnWithin` metres, which is checked every `LookEvery` seconds.
constexpr double LookEvery = 0.5, OnWithin = 90;
constexpr Colour White{1, 0.96f, 0.9f, 1};
constexpr float Range = 9;
// How many metres the lamps that shine down are below the roof, and those that shine up above the floor.
constexpr float FromRoof = 0.3f, FromFloor = 0.25f;
constexpr std::string_view InnerParts[] = {"Garage (inside)", "Order desk", "Halo"};

} // namespace

void VaelGarageLights::OnStart() {
    rig = SceneObject::CreateInactive("Hall lights", &Object());
    plainRig = SceneObject::CreateInactive("Hall lights, plain", &Object());
    const VaelGarage::Room& hall = Object().Get<VaelGarage>()->Hall();
    Vec3 low = hall.centre - hall.half, size = hall.half * 2.0f;
    auto down = [&](SceneObject& to, float x, float z, float intensity) {
        AddLamp(to, "Hall downlight", low + Vec3(size.x * x, size.y - FromRoof, size.z * z), -Up, intensity,
                160);
    };
    auto up = [&](SceneObject& to, float x, float z, float intensity) {
        AddLamp(to, "Hall uplight", low + Vec3(size.x * x, FromFloor, size.z * z), Up, intensity, 170);
    };
    for (float x : {0.3f, 0.7f}) {
        for (float z : {0.2f, 0.5f, 0.8f}) down(*rig, x, z, 12);
        for (float z : {0.3f, 0.7f}) up(*rig, x, z, 6);
    }
    for (float z : {0.25f, 0.75f}) down(*plainRig, 0.5f, z, 38);
    up(*plainRig, 0.5f, 0.5f, 24);
    for (Renderer* part : Object().AllInChildren<Renderer>()) {
        for (const SceneObject* at = &part->Object(); at && at != &Object(); at = at->Parent()) {
            if (std::ranges::find(InnerParts, at->Name()) != std::end(InnerParts)) inner.push_back(part);
        }
    }
}

void VaelGarageLights::AddLamp(SceneObject& to, const char* name, Vec3 place, Vec3 towards, float intensity,
                               float angle) {
    SceneObject& object = SceneObject::Create(name, &to);
    object.SetLocalPose(DVec3(place), Look(towards, Forward));
    Light& lamp = object.Add<Light>();
    lamp.kind = Light::Kind::Spot;
    lamp.colour = White;
    lamp.intensity = intensity;
    lamp.range = Range;
    lamp.angle = angle;
    lamp.innerAngle = 0.4f * angle;
    lamp.mask = light_bit::GarageHall;
    lamps.emplace_back(lamp, intensity);
}

// White vehicles in a bright hall would be overexposed while the camera is set for the dark, so the lamps are
// dimmed. From afar they stay bright, so that the hall shines through its doorway, and so that other lamps
// nearby don't take their places in the limited number of lamps that are drawn.
void VaelGarageLights::DimLamps(const Camera& eye) {
    // The lamps are dimmed fully within `Dimmed` metres of the camera, less from there on, and not at all
    // beyond `Bright`. `MostDimmed` is the most that their intensity is divided by.
    constexpr float Dimmed = 12, Bright = 50, MostDimmed = 3;
    float away = float(Distance(eye.Object().ExactPosition(), Object().ExactPosition()));
    float exposure = std::clamp(Environment::Current().exposure, 1.0f, MostDimmed);
    float dim = Lerp(exposure, 1.0f, Clamp01((away - Dimmed) / (Bright - Dimmed)));
    if (std::exchange(shownDim, dim) == dim) return;
    for (auto& [lamp, strength] : lamps) {
        if (lamp) lamp->intensity = strength / dim;
    }
}

void VaelGarageLights::Update() {
    const Camera* camera = Camera::Main();
    if (camera) DimLamps(*camera);
    if (Time::Unscaled() < nextLook) return;
    nextLook = Time::Unscaled() + LookEvery;
    bool near = camera && Distance(camera->Object().ExactPosition(), Object().ExactPosition()) < OnWithin;
    bool plain = CurrentGraphicsSettings().simple; // without a graphics card, where each lamp is costly
    if (std::exchange(lit, near) != near) {
        auto room = near ? VaelInteriorLit::Room::Garage : VaelInteriorLit::Room::Built;
        for (const Ref<Renderer>& part : inner) {
            if (part) VaelInteriorLit::Mark(part->Object(), room);
        }
    }
    rig->SetActive(near && !plain);
    plainRig->SetActive(near && plain);
}
