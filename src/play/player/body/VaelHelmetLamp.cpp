#include "play/player/body/VaelHelmetLamp.h"
#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/GlobalValues.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Light.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "play/culling/VaelInteriorLit.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/walker/VaelWalker.h"
#include "play/sky/VaelSolarSystem.h"
#include "rules/numbers/LightBits.h"
#include "rules/tools/HelmetLampTier.h"
#include "services/settings/VaelGameSettings.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldUpgrades.h"

#include <algorithm>
#include <array>

namespace {

constexpr float BrightShare = 0.35f;        // share of the lamp's strength that is left by day and in rooms
constexpr float IndoorsRate = 2;            // how fast the lamp dims in a room, as a share per second
constexpr float Ahead = 0.3f, Above = 0.1f; // metres from the eyes or the head to the lamp
constexpr float Tilt = 12; // degrees that the beam points down while the player is seen from outside
// More than three flashes within a second can cause epileptic seizures. So an old lamp goes dark at most this
// many times in a row, and only once all others have shone steadily for `CalmSeconds`.
constexpr int MostDips = 3;
constexpr double CalmSeconds = 1;

} // namespace

void VaelHelmetLamp::Receive(bool isOn, int itsLevel, float itsPitch) {
    on = isOn;
    level = Clamp(itsLevel, 0, HelmetLampTier::MaxLevel);
    pitch = Clamp(itsPitch, -85.0f, 85.0f);
}

void VaelHelmetLamp::OnCreated() {
    visual = Object().Get<VaelPlayerVisual>();
    seed = random::Range(0.0f, 100.0f);
    Light& lamp = SceneObject::Create("Helmet lamp", &Object()).Add<Light>();
    lamp.kind = Light::Kind::Spot;
    lamp.shadowNear = 0.2f;
    lamp.besideEye = true;
    lamp.shadowStrength = 0.9f;
    lamp.casterMask = ~light_bit::OwnBody;
    lamp.SetEnabled(false);
    light = lamp;
}

void VaelHelmetLamp::OnDisabled() {
    if (light) light->SetEnabled(false);
}

void VaelHelmetLamp::LateUpdate() {
    if (!visual || !visual->world) return;
    bool local = visual->walker;
    if (local) FollowUpgrades();
    const HelmetLampTier& tier = HelmetLampTier::Of(level);
    light->range = tier.range;
    light->angle = tier.angle;
    light->innerAngle = tier.inner;
    light->colour = Colour::FromLinear(tier.colour.Vector()); // the table's colours are linear
    light->shadows =
        tier.shadows && local && VaelGameSettings::LampShadows ? LightShadows::Soft : LightShadows::Off;
    light->SetEnabled(lampSwitch.Shines(on && !visual->state.mounted));
    if (!head && visual->animator) {
        head = visual->animator->Object().FindDeep("CC_Base_Head");
        lenses = visual->animator->Object().FindDeep("Helmet lamp lenses");
    }
    if (lenses) lenses->SetActive(light->Enabled());
    if (!light->Enabled()) return;
    Place();
    // All rooms are lit, so the lamp shines less brightly in them.
    auto* lit = Object().Get<VaelInteriorLit>();
    bool inRoom = lit && lit->In() != VaelInteriorLit::Room::None;
    indoors = MoveTowards(indoors, inRoom ? 1 : 0, IndoorsRate * Time::Delta());
    float bright = std::max(Clamp01(VaelSolarSystem::Daylight()), indoors);
    light->intensity = tier.intensity * Flicker(tier.flicker) * (1 - (1 - BrightShare) * bright);
}

void VaelHelmetLamp::FollowUpgrades() {
    level =
        testLevel < 0 ? visual->world->upgrades.HelmetLampLevel(visual->walker->UpgradePlayer()) : testLevel;
    level = Clamp(level, 0, HelmetLampTier::MaxLevel);
}

void VaelHelmetLamp::Place() {
    VaelWalker* walker = visual->walker;
    if (walker && walker->IsFirstPerson() && walker->viewCamera) {
        SceneObject& eyes = walker->viewCamera->Object();
        light->Object().SetPose(eyes.ExactPosition() +
                                    DVec3(eyes.ForwardAxis() * Ahead + eyes.UpAxis() * Above),
                                eyes.Rotation());
        pitch = walker->LookPitch();
        return;
    }
    if (walker) pitch = Tilt;
    Vec3 up = visual->UpHere(), heading = Normalize(ProjectOnPlane(Object().ForwardAxis(), up));
    DVec3 from = head ? head->ExactPosition() : Object().ExactPosition() + DVec3(up * 0.65f);
    float down = pitch * DegreesToRadians;
    light->Object().SetPose(from + DVec3(up * Above + heading * Ahead),
                            Look(heading * std::cos(down) - up * std::sin(down), up));
}

/// An old lamp flickers. Returns the share of its light that it gives now.
float VaelHelmetLamp::Flicker(float amount) {
    if (amount <= 0) return 1;
    double now = Time::Now();
    if (now >= nextDip) {
        bool again = false;
        if (dips > 0 || OthersCalm(now)) {
            dipEnd = now + random::Range(0.04f, 0.16f);
            dipDepth = std::min(1.5f * amount, 1.0f) * random::Range(0.35f, 0.85f);
            again = ++dips < MostDips && random::Value() < 0.35;
        }
        if (!again) dips = 0;
        nextDip = again ? dipEnd + random::Range(0.05f, 0.12f) : now + random::Range(1.5f, 6.0f) / amount;
    }
    float tremble = (GradientNoise(float(std::fmod(9 * now, 256)), seed) - 0.5f) * 0.14f * amount;
    return Clamp01(1 - (now < dipEnd ? dipDepth : 0) + tremble);
}

bool VaelHelmetLamp::OthersCalm(double now) const {
    bool calm = true;
    ForEachRunning<VaelHelmetLamp>(
        [&](const VaelHelmetLamp& lamp) { calm &= &lamp == this || now > lamp.dipEnd + CalmSeconds; });
    return calm;
}

// For shaders

void VaelHelmetLamp::Install() {
    static EventToken hook;
    Graphics::BeforeCameras().Remove(hook);
    hook = Graphics::BeforeCameras().Add(Publish);
    GlobalValues().Set("_VaelLampCount", 0.0f);
}

void VaelHelmetLamp::Publish() {
    constexpr size_t Most = 4;
    Camera* camera = Camera::Main();
    DVec3 eye = camera ? camera->Object().ExactPosition() : DVec3(0);
    std::array<std::pair<double, Light*>, Most> nearest;
    size_t count = 0;
    for (Component* running : TypeOf<VaelHelmetLamp>().running) {
        auto* lamp = static_cast<VaelHelmetLamp*>(running);
        if (!lamp || !lamp->light || !lamp->light->Running() || lamp->light->intensity <= 0) continue;
        std::pair<double, Light*> found(Distance(lamp->light->Object().ExactPosition(), eye), lamp->light);
        if (count < Most) {
            nearest[count++] = found;
            continue;
        }
        auto farthest = std::max_element(nearest.begin(), nearest.end(),
                                         [](auto& a, auto& b) { return a.first < b.first; });
        if (found.first < farthest->first) *farthest = found;
    }

    std::array<Vec4, Most> positions, directions, colours, cones;
    for (size_t i = 0; i < count; i++) {
        const Light& light = *nearest[i].second;
        auto cosine = [](float degrees) { return std::cos(degrees / 2 * DegreesToRadians); };
        float sharpness = 1 / std::max(cosine(light.innerAngle) - cosine(light.angle), 0.001f);
        positions[i] = Vec4(light.Object().Position(), 1 / std::max(light.range * light.range, 0.0001f));
        directions[i] = Vec4(-light.Object().ForwardAxis(), 0);
        colours[i] = Vec4(Vec3(light.colour.Linear()) * light.intensity, 0);
        cones[i] = Vec4(sharpness, -cosine(light.angle) * sharpness, 0, 0);
    }
    GlobalValues().Set("_VaelLampCount", float(count));
    if (count == 0) return;
    GlobalValues().Set("_VaelLampPosition", positions);
    GlobalValues().Set("_VaelLampDirection", directions);
    GlobalValues().Set("_VaelLampColor", colours);
    GlobalValues().Set("_VaelLampCone", cones);
}
