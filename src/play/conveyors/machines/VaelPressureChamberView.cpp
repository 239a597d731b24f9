#include "play/conveyors/machines/VaelPressureChamberView.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "services/audio/VaelOneShot.h"
#include "world/conveyors/VaelProductionState.h"

namespace {

constexpr float OperatingMpa = 250, LitAtMpa = 357, MpaPerSecond = 400;
constexpr Vec3 FeedLight{0.0315f, 0.432f, 0.63f}, StatusRing{0.049f, 0.672f, 0.98f},
    VentLight{2.2f, 0.33f, 0.0176f};

// How far a cycle has got, from 0 to 1, when the chamber has been filled, has pressed, opens its vent and has
// let out the pressure
constexpr float Fed = 0.111f, Pressed = 0.417f, Opened = 0.514f, Vented = 0.597f;

float PressureAt(float progress) {
    if (progress < Fed) return 0;
    if (progress < Pressed) return OperatingMpa * Smoothstep(Fed, Pressed, progress);
    if (progress >= Opened) return OperatingMpa * (1 - Smoothstep(Opened, Vented, progress));
    auto time = float(FloorMod(Time::Now(), 1000.0));
    return OperatingMpa + 3 * std::sin(31 * time) + 2 * std::sin(13 * time);
}

} // namespace

void VaelPressureChamberView::Rest() {
    Pose(0, 0, 0);
    for (const auto& lamps : {intakeLights, outputLights, pressureLights}) SetLevel(lamps, 0);
    for (const auto& glass : {sightDust, sightSand}) SetFill(glass, sightBottom, sightTop, 0);
    for (const auto& lamp : {feedLight, ventLight}) SetGlow(lamp, Vec3(0));
    SetGlow(statusRing, StatusRing * 0.2f);
}

void VaelPressureChamberView::Pose(float lever, float relief, float stroke) {
    needle.Turn(needleAxis, needleDegreesPerMpa * pressure);
    valveLever.Turn(leverAxis, leverOpenDegrees * lever);
    reliefCap.Move(reliefAxis * (reliefTravel * relief));
    strokeIndicator.Move(strokeAxis * (strokeTravel * stroke));
}

void VaelPressureChamberView::Animate(const VaelProductionState& state, float seconds) {
    float progress = state.running ? state.progress : 0;
    auto time = float(FloorMod(Time::Now(), 1000.0));
    pressure = MoveTowards(pressure, state.running ? PressureAt(progress) : 0, MpaPerSecond * seconds);
    bool presses = progress > Fed && progress < Pressed;
    Pose(Pulse(progress, 0.042f, 0.097f, Vented, 0.644f), Pulse(progress, Opened, 0.53f, 0.58f, Vented),
         presses ? 0.5f - 0.5f * std::cos(time * 7.5f * std::max(state.power, 0.2f)) : 0);

    bool venting = progress >= Opened && progress < Vented;
    if (venting && !vents) {
        if (auto sounds = VaelOneShot::Library()) OneShot(sounds->structureOut, 0.35f);
    }
    vents = venting;

    ShowStores(state);
    SetLevel(pressureLights, pressure / LitAtMpa);
    SetGlow(feedLight, FeedLight * Pulse(progress, 0.014f, 0.03f, 0.095f, 0.11f));
    SetGlow(ventLight, venting ? VentLight * (std::sin(25 * time) >= 0 ? 1 : 0.1f) : Vec3(0));
    bool holds = progress > Pressed && progress < Opened;
    float light = !state.running ? 0.25f : holds ? 0.75f + 0.25f * std::sin(9 * time) : 1;
    SetGlow(statusRing, Starved(state) ? Alarm() : StatusRing * light);
}

/// The dust leaves one sight glass while the chamber is filled, and later comes into the other as sand.
void VaelPressureChamberView::ShowStores(const VaelProductionState& state) {
    auto pressing = float(state.running ? state.Stored(chamber::Batch) : 0);
    float left = 1 - Ramp(state.progress, 0.014f, 0.11f), made = Ramp(state.progress, 0.625f, 0.806f);
    float dust =
        (float(state.Stored(chamber::DustIn)) + pressing * left) / float(state.Capacity(chamber::DustIn));
    float sand =
        (float(state.Stored(chamber::SandOut)) + pressing * made) / float(state.Capacity(chamber::SandOut));
    SetLevel(intakeLights, dust);
    SetLevel(outputLights, sand);
    SetFill(sightDust, sightBottom, sightTop, dust);
    SetFill(sightSand, sightBottom, sightTop, sand);
}

float VaelPressureChamberView::HumLevel(const VaelProductionState& state) const {
    return state.running ? std::max(state.power, 0.25f) : 0;
}
