#include "play/conveyors/machines/VaelProductionView.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Time.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "services/audio/VaelOneShot.h"
#include "services/settings/VaelUserSettings.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"
#include "world/conveyors/WorldMachines.h"
#include "world/ground/WorldGround.h"

#include <algorithm>
#include <cmath>

namespace {

// The hum is the sound of a motor at about `HumPitch` times its pitch, and is heard up to `HumReach` metres
// away. Its volume is at most `HumVolume`, and changes by `HumFade` per second.
constexpr float HumReach = 40, HumVolume = 0.22f, HumPitch = 0.55f, HumFade = 0.6f;
constexpr double CountEvery = 0.5; // seconds after which a machine listens to the others again
constexpr float OutOfSight = 1e4f; // seconds for `Animate` when a machine comes into sight
constexpr float EmptyGlass = 0.002f;

} // namespace

float VaelProductionView::Ramp(float progress, float a, float b) {
    return a == b ? 0 : Smoothstep(a, b, progress);
}
float VaelProductionView::Pulse(float progress, float a, float b, float c, float d) {
    return progress < c ? Ramp(progress, a, b) : 1 - Ramp(progress, c, d);
}

void VaelProductionView::OnCreated() { Rest(); }

void VaelProductionView::OnStart() {
    world = Object().InParents<VaelWorld>();
    id = StructureMark::Of(Object());
}

void VaelProductionView::OnDisabled() {
    if (hum) hum->Stop();
}

bool VaelProductionView::InSight() {
    // A machine on legs shows another mesh in place of its body, so only parts that are shown count.
    if (!body || !body->Running()) {
        float largest = -1;
        for (const MeshRenderer* part : Object().AllInChildren<MeshRenderer>(false)) {
            float size = LengthSquared(part->LocalBounds().Size());
            if (part->Running() && size > largest) {
                body = part;
                largest = size;
            }
        }
    }
    return body && body->Seen();
}

void VaelProductionView::Update() {
    const VaelProductionState* state = world ? world->machines.ProductionOf(id) : nullptr;
    if (!state) return;
    bool now = InSight();
    if (now) Animate(*state, seen ? Time::Delta() : OutOfSight);
    seen = now;
    Hum(Hushed(HumLevel(*state)));
}

/// Turns a hum down while other machines hum as well: all that the player hears of them together is about as
/// loud as one machine beside the player. Returns 0 for a machine out of reach.
float VaelProductionView::Hushed(float level) {
    float near = Clamp01(1 - world->ground.DistanceFromView(Object().Position()) / HumReach);
    heard = level * near;
    if (heard > 0 && Time::Now() >= nextCount) {
        nextCount = Time::Now() + CountEvery;
        float all = 0;
        for (const VaelProductionView* machine : FindAll<VaelProductionView>())
            all += machine->heard * machine->heard;
        hush = 1 / std::sqrt(std::max(all, 1.0f));
    }
    return near > 0 ? level * hush : 0;
}

void VaelProductionView::Hum(float level) {
    if (!hum) {
        std::shared_ptr<VaelAudioLibrary> sounds = VaelOneShot::Library();
        if (level <= 0 || !sounds || !sounds->motor) return;
        hum = Object().Add<AudioSource>();
        VaelOneShot::Configure(*hum, 0, HumReach);
        hum->SetClip(sounds->motor);
        hum->loop = true;
        hum->pitch = random::Range(0.94f, 1.06f) * HumPitch; // so that neighbours don't sound alike
    }
    hum->volume = MoveTowards(hum->volume, level * HumVolume * VaelUserSettings::Current().effectsVolume,
                              HumFade * Time::Delta());
    VaelOneShot::Hum(*hum, hum->volume > 0);
}

void VaelProductionView::OneShot(const std::shared_ptr<AudioClip>& clip, float volume) const {
    VaelOneShot::Play(clip, Object().ExactPosition() + DVec3(Object().UpAxis() * 2.0f), volume);
}

void VaelProductionView::SetLevel(Renderer* lamps, float level) {
    if (lamps) lamps->values.Set("_Level", level);
}
void VaelProductionView::SetGlow(Renderer* lamp, Vec3 colour) {
    if (lamp) lamp->values.Set("_EmissionColor", Vec4(colour, 1));
}
void VaelProductionView::SetFill(Renderer* glass, float bottom, float top, float level) const {
    if (!glass) return;
    Vec3 up = Object().UpAxis();
    float height = Lerp(bottom, top, level) * Object().Scale().y;
    Vec4 plane = level <= EmptyGlass ? Vec4(0, 0, 0, -1) : Vec4(-up, Dot(up, Object().Position()) + height);
    glass->values.Set("_FillPlane", plane);
}

bool VaelProductionView::Starved(const VaelProductionState& state) {
    return state.powerStatus && state.demandKw > 0 && state.power < VaelProductionState::StallPower;
}

Vec3 VaelProductionView::Alarm() {
    float light = FloorMod(Time::Now(), 1.0) < 0.5 ? 1.4f : 0.12f;
    return Vec3(1, 0.45f, 0.05f) * light;
}
