#include "play/audio/VaelPlayerAudio.h"
#include "engine/audio/AudioListener.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "play/audio/radio/VaelRadioPlayer.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "play/tools/hand/VaelBrush.h"
#include "services/audio/VaelOneShot.h"
#include "services/settings/VaelUserSettings.h"
#include "ui/kit/UiKit.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldUpgrades.h"

namespace {

constexpr float ShortestFall = 0.18f; // seconds; the landing after a shorter fall is silent
constexpr float SlowestSteps = 0.45f; // metres per second; slower steps are silent
constexpr float StepsGain = 0.38f, BrushGain = 0.75f, SuitGain = 0.16f;
constexpr float LoopFade = 4;    // change of the steps' volume per second, where 1 is full volume
constexpr float SuitFade = 0.1f; // the same for the suit, whose sound should begin unnoticed
// Seconds. A shorter frame counts as this long, because the brush's speed is a distance divided by the
// frame's length.
constexpr float ShortestFrame = 0.0001f;

bool IsInterfaceSound(VaelSound sound) {
    switch (sound) {
    case VaelSound::ToolSwap:
    case VaelSound::Purchase:
    case VaelSound::UiHover:
    case VaelSound::UiClick:
    case VaelSound::UiError:
        return true;
    default:
        return false;
    }
}

// Seconds before the same sound may be heard again.
double Gap(VaelSound sound) {
    return sound == VaelSound::RegionCleaned ? 1 : sound == VaelSound::UiHover ? 0.09 : 0.12;
}

/// Most sounds of bodies and things have a slightly different pitch each time; notes and signals don't.
float PitchOf(VaelSound sound) {
    constexpr float Range = 0.06f;
    switch (sound) {
    case VaelSound::Jump:
    case VaelSound::Land:
    case VaelSound::ToolSwap:
    case VaelSound::StructureOut:
    case VaelSound::VehicleDump:
    case VaelSound::JetpackBurst:
        return random::Range(1 - Range, 1 + Range);
    default:
        return 1;
    }
}

AudioSource& MakeSource(SceneObject& owner, const char* name) {
    AudioSource& source = SceneObject::Create(name, &owner).Add<AudioSource>();
    source.volume = 0;
    return source;
}

} // namespace

void VaelPlayerAudio::Initialize() {
    if (sweep) return;
    library = VaelOneShot::Library();
    if (!library) return;
    foley = MakeSource(Object(), "Player effects");
    ui = MakeSource(Object(), "UI effects");
    ui->ignoresPause = true;
    suit = MakeSource(Object(), "Suit loop");
    suit->loop = true;
    suit->SetClip(library->suit);
    walking = MakeSource(Object(), "Walking loop");
    walking->loop = true;
    walking->SetClip(library->walking);
    strokeA = MakeSource(Object(), "Brush strokes A");
    strokeB = MakeSource(Object(), "Brush strokes B");
    sweep.emplace(library->sweeps, strokeA, strokeB);
    Object().GetOrAdd<VaelRadioPlayer>();
    UiKit::Sounds().Add(this, &VaelPlayerAudio::PlayEffect);
}

void VaelPlayerAudio::OnEnabled() {
    Initialize();
    observedEquipment = paused = false;
}

void VaelPlayerAudio::OnStart() {
    if (auto* walker = Object().Get<VaelWalker>()) {
        walker->Jumped.Add(this, &VaelPlayerAudio::Jumped);
        walker->Landed.Add(this, &VaelPlayerAudio::Landed);
    }
}

void VaelPlayerAudio::OnDisabled() {
    if (!sweep) return;
    sweep->Stop();
    for (AudioSource* source : {foley.Get(), suit.Get(), walking.Get(), ui.Get()}) {
        if (source) source->Stop();
    }
    brush.Lift();
    airborneSince = 0;
}

void VaelPlayerAudio::OnDestroyed() {
    for (AudioSource* source :
         {foley.Get(), ui.Get(), suit.Get(), walking.Get(), strokeA.Get(), strokeB.Get()}) {
        if (source) source->Object().Destroy();
    }
}

VaelPlayerAudio::Player VaelPlayerAudio::Observe() const {
    Player now = player;
    if (const auto* walker = Object().Get<VaelWalker>()) {
        now.id = walker->UpgradePlayer();
        now.world = walker->world;
        now.camera = walker->viewCamera ? &walker->viewCamera->Object() : nullptr;
        now.onFoot = walker->Running() && now.world && !walker->Mounted();
        now.active = now.onFoot && !walker->UIBlocked() && !walker->Survey() && !walker->Overview();
        now.grounded = walker->Grounded();
        now.speed = Length(ProjectOnPlane(walker->OwnVelocity(), walker->Up()));
    }
    if (const auto* visual = Object().Get<VaelPlayerVisual>()) now.footfalls = visual->footfalls;
    if (const auto* belt = Object().Get<VaelToolbelt>()) now.slot = belt->SelectedIndex();
    if (const auto* brush = Object().Get<VaelBrush>()) {
        const ToolPtr& tool = brush->EquippedDefinition();
        now.tool = tool ? tool->toolId : "";
        now.brushing = brush->BrushInContact();
        now.brushPoint = brush->TargetPoint();
        now.brushWidth = tool ? tool->cleaningWidth : 0;
    }
    return now;
}

float VaelPlayerAudio::EffectsLoudness() const {
    return effectsVolume * VaelUserSettings::Current().effectsVolume;
}

bool VaelPlayerAudio::OwnsListener() const {
    SceneObject* camera = player.camera;
    AudioListener* listener = camera ? camera->Get<AudioListener>() : nullptr;
    return listener && listener->Running();
}

void VaelPlayerAudio::PlayEffect(VaelSound sound, float gain) {
    if (!Running() || !sweep || !OwnsListener()) return;
    auto clip = library->Clip(sound);
    if (!clip) return;
    double& next = nextEffect[size_t(sound)];
    if (Time::Unscaled() < next) return;
    bool interfaceSound = IsInterfaceSound(sound);
    if (!interfaceSound && Time::Scale() <= 0) return;
    next = Time::Unscaled() + Gap(sound);

    AudioSource& source = interfaceSound ? *ui : *foley;
    source.volume = EffectsLoudness();
    source.PlayOnce(clip, VaelAudioLibrary::Loudness(sound) * Clamp01(gain), PitchOf(sound));
}

void VaelPlayerAudio::Jumped() {
    airborneSince = Time::Now();
    PlayEffect(VaelSound::Jump);
}

void VaelPlayerAudio::Landed() {
    if (airborneSince > 0 && Time::Now() - airborneSince > ShortestFall) PlayEffect(VaelSound::Land);
    airborneSince = 0;
}

void VaelPlayerAudio::ListenTo(VaelWorld* world) {
    if (world == listenedTo) return;
    listenedTo = world;
    if (!world) return;
    world->sections.RegionCompleted.Add(this, &VaelPlayerAudio::RegionCompleted);
    world->upgrades.Changed.Add(this, &VaelPlayerAudio::UpgradesChanged);
}

void VaelPlayerAudio::RegionCompleted(int) { PlayEffect(VaelSound::RegionCleaned, 0.65f); }

void VaelPlayerAudio::UpgradesChanged(PlayerId playerId) {
    if (playerId == player.id) PlayEffect(VaelSound::Purchase);
}

void VaelPlayerAudio::Hear(const Player& now) {
    if (!sweep) return;
    Player before = std::exchange(player, now);
    ListenTo(player.world);
    ui->volume = foley->volume = EffectsLoudness();

    bool pause = Time::Scale() <= 0 || !OwnsListener();
    if (pause != paused) {
        paused = pause;
        for (AudioSource* source : {foley.Get(), suit.Get(), walking.Get()})
            pause ? source->Pause() : source->Resume();
        pause ? sweep->Pause() : sweep->UnPause();
    }
    if (paused) return;

    HearSuit();
    HearSteps(before);
    HearBrush();
    HearFall();
    HearToolSwap(before);
}

void VaelPlayerAudio::HearSuit() {
    float target = player.world ? SuitGain * EffectsLoudness() : 0;
    suit->volume = MoveTowards(suit->volume, target, SuitFade * Time::UnscaledDelta());
    if (target > 0 && suit->Clip() && !suit->Playing()) suit->Play();
    if (suit->volume <= 0) suit->Stop();
}

void VaelPlayerAudio::HearSteps(const Player& before) {
    bool steps = player.active && player.grounded && player.speed > SlowestSteps;
    float target = steps ? StepsGain * EffectsLoudness() : 0;
    walking->volume = MoveTowards(walking->volume, target, LoopFade * Time::UnscaledDelta());
    walking->pitch = 0.85f + 0.25f * Clamp01(player.speed / 7);
    float step = walking->Clip() ? walking->Clip()->Length() / VaelAudioLibrary::WalkingSteps : 0;
    if (steps && !walking->Playing()) {
        walking->Play();
        walking->SetTime(step / 4); // just after a step, where the loop falls silent
    }
    if (player.footfalls != before.footfalls)
        walking->SetTime(step * float(player.footfalls % VaelAudioLibrary::WalkingSteps));
    if (!steps && walking->volume <= 0.001f) walking->Stop();
}

void VaelPlayerAudio::HearBrush() {
    float seconds = std::max(Time::Delta(), ShortestFrame);
    if (player.active && player.brushing) {
        Vec3 ahead = brush.Move(player.brushPoint, player.brushWidth, seconds);
        if (VaelWorld* world = player.world) {
            brush.Meet(world->dust.RemainingAt(Normalize(ahead - world->Object().Position())), seconds);
        }
    } else {
        brush.Lift();
    }
    sweep->Update(brush.Intensity(), brush.Pitch(), BrushGain * EffectsLoudness(), Time::UnscaledDelta());
}

void VaelPlayerAudio::HearFall() {
    if (!player.onFoot) return;
    // A fall also begins when the player walks off a ledge, but not when they first appear in the world.
    if (player.grounded)
        hasBeenGrounded = true;
    else if (hasBeenGrounded && airborneSince <= 0)
        airborneSince = Time::Now();
}

void VaelPlayerAudio::HearToolSwap(const Player& before) {
    if (player.slot < 0) return;
    bool changed = player.tool != before.tool || player.slot != before.slot;
    if (observedEquipment && changed) PlayEffect(VaelSound::ToolSwap, 0.7f);
    observedEquipment = true;
}
