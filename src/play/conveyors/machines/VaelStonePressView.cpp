#include "play/conveyors/machines/VaelStonePressView.h"
#include "engine/core/Time.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "world/conveyors/VaelProductionState.h"

namespace {

// At full power the drum turns by `DrumSpeed` degrees per second. It gains or loses up to `DrumPickup` of
// these in each second.
constexpr float DrumSpeed = 60, DrumPickup = 30;
// After this many degrees the drum's angle begins at 0 again. The drum then stands as before, and the pinion
// nearly does.
constexpr float DrumRound = 5040;
constexpr float SlideSeconds = 1.74f; // in which a block slides out, at full power
constexpr float Overfill = 0.12f;     // share by which a block is too high before it is pressed
constexpr float Gravity = 1.62f;
constexpr size_t MostEmbers = 16;
constexpr Vec3 KilnGlow{0.38f, 0.114f, 0.0114f}, HotBand{0.9f, 0.252f, 0.027f},
    CycleLight{0.049f, 0.672f, 0.98f}, HotBlock{4.2f, 0.62f, 0.04f};

float Flicker(float speed, float row) {
    return 0.85f + 0.15f * GradientNoise(float(FloorMod(Time::Now(), 1000.0)) * speed, row);
}

} // namespace

void VaelStonePressView::Rest() {
    mould.Move(Vec3(0));
    ram.Move(Vec3(0));
    for (const MovingPart* part : {&pour, &block, &splash}) part->Show(false);
    if (emberTemplate) emberTemplate->SetActive(false);
    if (pourLight) pourLight->SetEnabled(false);
    for (const auto& lamps : {dustTowerLights, sandTowerLights}) SetLevel(lamps, 0);
    for (const auto& glass : {sightDust, sightSand}) SetFill(glass, sightBottom, sightTop, 0);
    SetGlow(kilnGlow, KilnGlow * 0.3f);
    SetGlow(hotBand, Vec3(0));
    SetGlow(cycleLight, Vec3(0));
}

void VaelStonePressView::Animate(const VaelProductionState& state, float seconds) {
    float progress = state.running ? state.progress : 0;
    TurnDrum(state, seconds);

    float pouring = Pulse(progress, 0.03f, 0.06f, 0.3f, 0.33f),
          pressing = Pulse(progress, 0.34f, 0.42f, 0.58f, 0.7f);
    float filled = progress < 0.34f ? (1 + Overfill) * Ramp(progress, 0.03f, 0.33f)
                                    : 1 + Overfill - Overfill * Ramp(progress, 0.36f, 0.42f);
    mould.Move(Up * (mouldLift * Pulse(progress, 0.47f, 0.58f, 0.84f, 0.97f)));
    ram.Move(Up * (-ramStroke * pressing));
    pour.Show(pouring > 0.01f);
    pour.Stretch(Vec3(std::max(pouring, 0.01f)));
    MakeBlock(progress, filled);
    bool splashes = filled > 0.05f && pouring > 0.2f;
    splash.Show(splashes);
    if (splashes) {
        splash.Move(Up * (blockBottom + filled * blockHeight - splashRestHeight));
        splash.Stretch(Vec3(pouring));
    }
    if (pourLight) {
        pourLight->SetEnabled(pouring > 0.02f);
        pourLight->intensity = pouring * pourLightIntensity * Flicker(9, 0.3f);
    }
    ThrowEmbers(seconds, filled > 0.05f && pouring > 0.3f, filled);

    float heat = state.running ? Flicker(3.1f, 1.7f) : drumSpeed > 1 ? 0.6f : 0.3f;
    SetGlow(kilnGlow, KilnGlow * heat);
    SetGlow(hotBand, HotBand * (0.85f * pouring + 0.15f));
    SetGlow(cycleLight, Starved(state) ? Alarm() : CycleLight * pressing);
    ShowStores(state);
}

void VaelStonePressView::TurnDrum(const VaelProductionState& state, float seconds) {
    drumSpeed = MoveTowards(drumSpeed, state.running ? DrumSpeed * state.power : 0, DrumPickup * seconds);
    drumAngle = FloorMod(drumAngle + drumSpeed * seconds, DrumRound);
    drum.Turn(drumAxis, drumAngle);
    pinion.Turn(drumAxis, -drumAngle * pinionRatio);
    for (const MovingPart& roller : tyreRollers) roller.Turn(drumAxis, -drumAngle * tyreRatio);

    if (!state.running || state.progress <= 0.71f) return;
    float speed = blockTravel / (SlideSeconds / std::max(state.power, 0.05f));
    bedAngle = FloorMod(bedAngle + speed / bedRollerRadius * RadiansToDegrees * seconds, 360.0f);
    for (const MovingPart& roller : bedRollers) roller.Turn(bedAxis, -bedAngle);
}

void VaelStonePressView::MakeBlock(float progress, float filled) {
    bool there = progress > 0 && filled > 0.01f;
    block.Show(there);
    if (!there) return;
    float out = Ramp(progress, 0.71f, 1);
    block.Stretch({1, filled, 1});
    block.Move(Right * (out * blockTravel));
    SetGlow(blockRenderer, HotBlock * (1 - 0.45f * out));
}

void VaelStonePressView::ThrowEmbers(float seconds, bool more, float filled) {
    if (!emberTemplate) return;
    if (embers.empty() && more) {
        for (size_t i = 0; i < MostEmbers; i++) {
            SceneObject& copy = SceneObject::Create("Ember", emberTemplate->Parent());
            copy.SetLocalPose(DVec3(emberTemplate->LocalPosition()), emberTemplate->LocalRotation());
            if (auto* shown = emberTemplate->Get<MeshRenderer>()) {
                auto& renderer = copy.Add<MeshRenderer>();
                renderer.mesh = shown->mesh;
                renderer.materials = shown->materials;
                renderer.options.castShadows = CastShadows::Off;
            }
            embers.push_back({MovingPart(&copy)});
            copy.SetActive(false);
        }
    }
    auto spare = std::ranges::find_if(embers, [](const Ember& ember) { return ember.life <= 0; });
    if (more && Time::Now() >= nextEmber && spare != embers.end()) {
        nextEmber = Time::Now() + random::Range(0.03f, 0.09f);
        spare->life = random::Range(0.6f, 1.3f);
        float top = blockBottom + filled * blockHeight - splashRestHeight;
        spare->place =
            splash.position + Vec3(random::Range(-0.08f, 0.08f), top + 0.02f, random::Range(-0.08f, 0.08f));
        spare->velocity = {random::Range(-0.7f, 0.7f), random::Range(1.1f, 2.4f), random::Range(-0.7f, 0.7f)};
    }
    for (Ember& ember : embers) {
        if (ember.life <= 0) continue;
        ember.life -= seconds;
        ember.velocity -= Up * (Gravity * seconds);
        ember.place += ember.velocity * seconds;
        ember.part.Show(ember.life > 0 && ember.place.y > blockBottom);
        ember.part.Move(ember.place - ember.part.position);
        ember.part.Stretch(Vec3(Clamp01(ember.life * 1.5f)));
    }
}

void VaelStonePressView::ShowStores(const VaelProductionState& state) {
    auto level = [&](int store, int batch) {
        double waiting = state.running ? state.Stored(batch) * (1 - Ramp(state.progress, 0, 0.05f)) : 0;
        return float((state.Stored(store) + waiting) / state.Capacity(store));
    };
    float dust = level(press::DustIn, press::BatchDust), sand = level(press::SandIn, press::BatchSand);
    SetLevel(dustTowerLights, dust);
    SetLevel(sandTowerLights, sand);
    SetFill(sightDust, sightBottom, sightTop, dust);
    SetFill(sightSand, sightBottom, sightTop, sand);
}

float VaelStonePressView::HumLevel(const VaelProductionState& state) const {
    return state.running ? std::max(state.power, 0.3f) : drumSpeed > 1 ? 0.15f : 0;
}
