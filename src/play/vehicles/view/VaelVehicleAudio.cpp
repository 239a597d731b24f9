#include "play/vehicles/view/VaelVehicleAudio.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "services/audio/VaelOneShot.h"
#include "services/settings/VaelUserSettings.h"

namespace {

constexpr float MotorHeard = 35, UnloadHeard = 25, BrushHeard = 20; // metres within which they can be heard
constexpr float UnloadVolume = 0.7f, BrushVolume = 0.45f;
constexpr float StartSeconds = 0.6f, StopSeconds = 1.4f;
// How fast `revs` rises and falls, and how fast `load` changes, per second.
constexpr float RevsUp = 1.4f, RevsDown = 1, LoadRate = 4;

/// How a kind of vehicle sounds: the pitch and volume of its motor, and the pitch of its brushes. One whose
/// `level` is 0 is pushed and has no motor.
struct Voice {
    float pitch = 1, level = 0.9f, brush = 0.9f;
};
Voice VoiceOf(int row) {
    switch (row) {
    case VaelPrototypeCatalog::PushSweeper:
        return {1, 0, 0.95f};
    case VaelPrototypeCatalog::CrewTransport:
        return {0.95f, 0.95f, 0.85f};
    case VaelPrototypeCatalog::LunarSweeper:
        return {0.92f, 1, 0.82f};
    case VaelPrototypeCatalog::MegaVacuumRover:
        return {0.84f, 1.15f, 0.74f};
    default:
        return {};
    }
}

float Volume() { return VaelUserSettings::Current().effectsVolume; }

} // namespace

void VaelVehicleAudio::OnCreated() {
    auto library = VaelOneShot::Library();
    if (!library) return SetEnabled(false);
    auto add = [&](float distance, bool loop) {
        AudioSource& source = Object().Add<AudioSource>();
        VaelOneShot::Configure(source, 0, distance);
        source.loop = loop;
        return &source;
    };
    idle = add(MotorHeard, true);
    drive = add(MotorHeard, true);
    unload = add(UnloadHeard, false);
    brushA = add(BrushHeard, false);
    brushB = add(BrushHeard, false);
    unload->SetClip(library->vehicleDump);
    brushes.emplace(library->sweeps, brushA, brushB);
}

void VaelVehicleAudio::OnDestroyed() {
    for (auto& source : {idle, drive, unload, brushA, brushB}) {
        if (source) source->Destroy();
    }
}

void VaelVehicleAudio::OnDisabled() {
    for (auto& source : {idle, drive, unload}) {
        if (source) source->Stop();
    }
    if (brushes) brushes->Stop();
    power = revs = load = 0;
}

void VaelVehicleAudio::PlayUnload() {
    if (Running() && Time::Scale() > 0 && unload->Clip()) unload->Play();
}

void VaelVehicleAudio::ChooseVoice(int row) {
    voice = row;
    const VaelAudioLibrary::MotorHums& hums = VaelOneShot::Library()->Motor(row);
    idle->SetClip(hums.idle);
    drive->SetClip(hums.drive);
    power = revs = load = 0;
}

void VaelVehicleAudio::LateUpdate() {
    if (!idle) return;
    unload->volume = Volume() * UnloadVolume;
    bool pause = Time::Scale() <= 0;
    if (pause != paused) {
        paused = pause;
        for (auto& source : {idle, drive, unload}) pause ? source->Pause() : source->Resume();
        pause ? brushes->Pause() : brushes->UnPause();
    }
    if (paused) return;

    const auto& view = *Object().Get<VaelAuthoredVehicleView>();
    if (view.row != voice) ChooseVoice(view.row);
    RunMotor();
    float turning = view.BrushSpeed(), way = Clamp01(Length(view.motion.velocity) / 2.5f);
    brushes->Update((0.7f + 0.3f * view.motion.collecting) * (0.45f + 0.55f * way) * turning,
                    (1 + 0.05f * way) * (0.8f + 0.2f * turning) * VoiceOf(voice).brush,
                    Volume() * BrushVolume, Time::Delta());
}

void VaelVehicleAudio::RunMotor() {
    const VehicleMotion& motion = Object().Get<VaelAuthoredVehicleView>()->motion;
    const Voice sound = VoiceOf(voice);
    float seconds = Time::Delta(), throttle = std::abs(motion.throttle);
    bool on = motion.driven && sound.level > 0;
    power = MoveTowards(power, on ? 1 : 0, seconds / (on ? StartSeconds : StopSeconds));

    float top = std::max(VaelPrototypeCatalog::Vehicle(voice)->speed, 1.0f);
    float wanted = std::max(Clamp01(Length(motion.velocity) / top), motion.inAir ? throttle : 0.0f);
    wanted = on ? std::min(1.2f, wanted + (motion.boosting ? 0.15f : 0)) : 0;
    revs = MoveTowards(revs, wanted, (wanted > revs ? RevsUp : RevsDown) * seconds);
    load = MoveTowards(load, on && !motion.inAir && throttle > 0.1f ? 1 : 0, LoadRate * seconds);

    float pitch = (0.55f + 0.45f * power) * sound.pitch, level = Volume() * sound.level * power;
    float driving = Smoothstep(revs / 0.35f);
    idle->pitch = (0.92f + 0.2f * revs) * pitch;
    drive->pitch = (0.9f + 0.4f * revs + 0.04f * load) * pitch;
    idle->volume = (0.3f - 0.18f * driving) * level;
    drive->volume = (0.32f + 0.16f * load + 0.12f * std::min(revs, 1.0f)) * driving * level;
    VaelOneShot::Hum(*idle, power > 0.001f);
    VaelOneShot::Hum(*drive, power > 0.001f && driving > 0.001f);
}
