#include "play/capsules/stations/VaelStationView.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/ReflectionProbe.h"
#include "play/capsules/stations/VaelCollector.h"
#include "play/culling/VaelCollectorInteriorGrade.h"
#include "play/culling/VaelHorizonCulling.h"
#include "rules/numbers/HideReasons.h"
#include "rules/numbers/LightBits.h"
#include "world/VaelWorld.h"

#include <algorithm>

void VaelStationView::OnStart() {
    VaelCollector* station = Object().Get<VaelCollector>();
    if (station && station->world) VaelHorizonCulling::Track(*station->world, Object());
    for (Light* lamp : Object().AllInChildren<Light>()) {
        if (lamp->shadows != LightShadows::Off) shadowLamps.push_back(*lamp);
        if (lamp->mask & light_bit::Facade) wallLamps.emplace_back(*lamp, lamp->mask);
    }
    for (ReflectionProbe* probe : Object().AllInChildren<ReflectionProbe>()) probes.push_back(*probe);
    if (const SceneObject* lamps = Object().Find("Interior lights")) {
        for (Light* lamp : lamps->AllInChildren<Light>()) hallLamps.emplace_back(*lamp, lamp->intensity);
    }
    AddPlainShadows();
}

void VaelStationView::AddPlainShadows() {
    // The simpler shape is made a little smaller. At full size it would shade those faces of the detailed one
    // that lie deeper.
    constexpr float Smaller = 0.995f;
    for (Plain& other : plain) {
        if (!other.part || !other.mesh || other.part->options.castShadows != CastShadows::On) continue;
        SceneObject& object =
            SceneObject::Create(other.part->Object().Name() + ", shadow", &other.part->Object());
        object.SetLocalScale(Vec3(Smaller));
        other.shadow = object.Add<MeshRenderer>();
        other.shadow->mesh = other.mesh;
        other.shadow->materials = other.materials;
        other.shadow->options.castShadows = CastShadows::Only;
    }
}

// The building is drawn into many shadow maps. Its detailed shape throws shadows only while the camera is
// outside and close to it; otherwise, and for the lamps indoors, its simpler shape does.
void VaelStationView::ChooseShadows(const Camera& eye, bool inside) {
    constexpr double Near = 50; // metres from its middle
    bool fine = showsPlain ||
                (!inside && glm::distance(eye.Object().ExactPosition(), Object().ExactPosition()) < Near);
    for (const Plain& other : plain) {
        if (!other.part || !other.shadow) continue;
        other.part->options.castShadows = fine ? CastShadows::On : CastShadows::Off;
        other.shadow->options.lightMask = fine ? ~light_bit::Outside & ~light_bit::OwnBody : ~0u;
    }
}

// Switches the hall's reflections on only inside it, and chooses the shadows of the building.
void VaelStationView::FitTo(const Camera& eye) {
    constexpr float WellInside = 0.5f;
    const auto* hall = Object().Get<VaelCollectorInteriorGrade>();
    bool inside = hall && hall->Weight(eye.Object().ExactPosition()) > WellInside;
    for (const Ref<ReflectionProbe>& probe : probes) {
        if (probe) probe->SetEnabled(inside);
    }
    ChooseShadows(eye, inside);
}

// Dims the hall's lamps while the exposure is high, as at night. Otherwise the windows would be white from
// outside.
void VaelStationView::DimLamps() {
    constexpr float MostDimmed = 3;
    float exposure = std::clamp(Environment::Current().exposure, 1.0f, MostDimmed);
    if (exposure == shownExposure) return;
    shownExposure = exposure;
    for (auto& [lamp, strength] : hallLamps) {
        if (lamp) lamp->intensity = strength / exposure;
    }
}

void VaelStationView::ChooseMeshes() {
    constexpr float WeakMachine = 2;
    if ((CurrentGraphicsSettings().meshDetailThreshold > WeakMachine) == showsPlain) return;
    showsPlain = !showsPlain;
    for (const Ref<Light>& lamp : shadowLamps) {
        if (lamp) lamp->shadows = showsPlain ? LightShadows::Off : LightShadows::Soft;
    }
    // On weak computers few lamps can light the ground: it would shine in front of one wall and not the next.
    // So these lamps then light only the walls.
    for (auto& [lamp, mask] : wallLamps) {
        if (lamp) lamp->mask = showsPlain ? light_bit::Facade : mask;
    }
    for (Plain& other : plain) {
        if (!other.part) continue;
        std::swap(other.part->mesh, other.mesh);
        std::swap(other.part->materials, other.materials);
    }
}

void VaelStationView::LateUpdate() {
    constexpr double EverySeconds = 0.5;
    const Camera* eye = Camera::Main();
    double away = eye ? glm::distance(eye->Object().ExactPosition(), Object().ExactPosition()) : 0;
    // At once, as the player may be inside and come back from a map view
    if (hidden && eye && away <= double(HideDistance)) Hide(false);
    if (!hidden) DimLamps();
    if (eye && !hidden) FitTo(*eye);
    if (Time::Unscaled() < nextCheck) return;
    nextCheck = Time::Unscaled() + EverySeconds;
    ChooseMeshes();
    if (!hidden && away > double(HideDistance)) Hide(true);
}

void VaelStationView::Hide(bool on) {
    hidden = on;
    for (Renderer* renderer : Object().AllInChildren<Renderer>())
        renderer->SetHidden(hide_reason::FarAway, on);
    for (const Ref<Light>& lamp : switchedOff) {
        if (lamp) lamp->SetEnabled(true);
    }
    switchedOff.clear();
    if (!on) return;
    for (Light* lamp : Object().AllInChildren<Light>()) {
        if (!lamp->Running()) continue;
        lamp->SetEnabled(false);
        switchedOff.push_back(*lamp);
    }
}
