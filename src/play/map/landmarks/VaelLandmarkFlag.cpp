#include "play/map/landmarks/VaelLandmarkFlag.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Texture.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "play/map/landmarks/VaelLandmarkInteraction.h"
#include "rules/map/LandmarkGround.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"
#include "world/map/WorldLandmarks.h"

namespace {

constexpr float MostLean = 5;          // degrees by which the pole leans at most, on a slope
constexpr float HeldUntangles = 0.85f; // share of the tangle that comes loose while the key is held
constexpr float UntangleSeconds = 1.2f, LetGoSeconds = 0.6f, TrembleSeconds = 0.3f;
constexpr float FlourishSeconds = 4, EarlyFlourish = 0.15f;
// Metres from the camera: beyond each, a waving cloth is redrawn less often; beyond the last, only when its
// tangle changes.
constexpr double FineWithin = 25, HalfWithin = 50, MovesWithin = 90;
constexpr Vec4 LampLit{0.48f, 1.92f, 2.4f, 2.4f}; // linear colour

} // namespace

void VaelLandmarkFlag::SetUp(VaelWorld& of, int landmark) {
    const VaelLandmark& flag = VaelLandmarks::All()[size_t(landmark)];
    world = of;
    index = landmark;
    width = std::max(flag.aspect, 0.2f) * float(VaelFlagCloth::Height);
    phase = float(VaelLandmarkHash::GetStableHash(flag.id) % 997) / 997 * 4;
    Stand(world->landmarks.Direction(index), landmark_ground::TurnOf(flag));
    if (auto picture = Resources::Load<Texture>(VaelLandmarks::FlagTexturePath + flag.code))
        cloth->values.Set("_BaseMap", std::move(picture));
    raised = world->landmarks.IsRaised(index);
    tangle = raised ? 0 : 1;
    letGo = -1;
    held = 0;
    drawn = false;
    Draw({}, false);
    FitAim();
    Light();
}

/// Lays the plate under the pole onto the slope, with none of its corners above the ground. The pole leans
/// only a little with the slope.
void VaelLandmarkFlag::Stand(Vec3 direction, float turn) {
    constexpr int Corners = 12;
    auto ground = [&](Vec3 point) { return Normalize(point) * world->ground.MeshGround(Normalize(point)); };
    Vec3 base = ground(direction), sum(0);
    std::array<Vec3, Corners> rim;
    for (int i = 0; i < Corners; i++)
        rim[size_t(i)] = base + landmark_ground::Heading(direction, float(i) * 30) * plateRadius;
    for (int i = 0; i < Corners; i++)
        sum += Cross(ground(rim[size_t(i)]) - base, ground(rim[size_t((i + 1) % Corners)]) - base);
    Vec3 level = Normalize(sum) * (Dot(sum, direction) < 0 ? -1.0f : 1.0f);
    if (level == Vec3(0)) level = direction;

    Vec3 pole = Slerp(direction, level, MostLean / std::max(Angle(direction, level), MostLean));
    float above = 0; // how far the plate's highest corner is above the ground
    for (Vec3 corner : rim) {
        corner -= level * Dot(corner - base, level);
        above = std::max(above, Dot(corner - ground(corner), direction));
    }
    Object().SetPose(DVec3(base - direction * above), Look(landmark_ground::Heading(direction, turn), pole));
    Quat own = Object().Rotation();
    plate->SetLocalRotation(Inverse(own) * FromTo(pole, level) * own);
}

void VaelLandmarkFlag::Raise() {
    if (raised) return;
    raised = true;
    letGo = Time::Now();
    letGoFrom = tangle;
}

void VaelLandmarkFlag::Lower() {
    raised = false;
    letGo = -1;
    Light();
}

DVec3 VaelLandmarkFlag::Head() const {
    return DVec3(mast->PointToWorld({width / 2, 1.955f - mast->LocalPosition().y, 0}));
}

/// Loosens the cloth, or lets it tangle again. Returns whether its tangle has changed.
bool VaelLandmarkFlag::Loosen() {
    float before = tangle;
    if (raised) {
        float passed = letGo < 0 ? 1 : Clamp01(float(Time::Now() - letGo) / LetGoSeconds);
        tangle = letGoFrom * (1 - passed) * (1 - passed) * (1 - passed);
    } else {
        float progress = Object().Get<VaelLandmarkInteraction>()->Progress();
        tangle = MoveTowards(tangle, 1 - HeldUntangles * progress, Time::Delta() / UntangleSeconds);
    }
    return tangle != before;
}

void VaelLandmarkFlag::Update() {
    float before = tangle;
    if (Loosen()) {
        FitAim();
        drawn = false;
    }
    Light();
    const Camera* camera = Camera::Main();
    double away = camera ? Distance(camera->Object().ExactPosition(), Object().ExactPosition()) : 1e9;
    if (away > MovesWithin) return drawn ? void() : Draw({}, false);

    VaelFlagCloth::Motion motion;
    Shake shake = Move(motion, std::abs(tangle - before));
    bool lively = Flourish(motion, shake) || held > 0 || tangle != before;
    mast->SetLocalRotation(Euler({-shake.pitch, 0, -shake.roll}));
    // Unless they are being untangled or have just been raised, flags farther away are redrawn only in every
    // second or fourth frame.
    uint64_t turns = lively || away < FineWithin ? 1 : away < HalfWithin ? 2 : 4;
    if (cloth->Seen() && (Time::Frame() + uint64_t(index)) % turns == 0) Draw(motion, away < FineWithin);
}

/// Sets the cloth's waves. Returns how the pole shakes while the player at this computer untangles the flag.
VaelLandmarkFlag::Shake VaelLandmarkFlag::Move(VaelFlagCloth::Motion& motion, float change) {
    float delta = std::max(Time::Delta(), 0.0001f);
    bool works = !raised && Object().Get<VaelLandmarkInteraction>()->Held();
    held = MoveTowards(held, works ? 1.0f : 0.0f, delta / TrembleSeconds);
    heldFor = held > 0 ? heldFor + delta : 0;

    auto clock = float(std::fmod(Time::Now() + double(phase), 4.0)); // all waves repeat after 4 seconds
    motion.big = clock * Pi / 2;
    motion.small = clock * Pi;
    motion.flutter = clock * Pi * 1.5f;
    motion.amplitude = 1 + 1.1f * std::min(change / delta, 1.0f);
    motion.curl = 1 + 0.18f * std::sin(motion.big);
    motion.droop = 1 + 0.08f * std::sin(motion.big + 1);
    motion.spin = 0.025f * std::sin(motion.big + 0.4f) + 0.06f * held * std::sin(9 * Pi * heldFor);
    motion.fold = 0.25f * std::sin(motion.big);
    motion.swell = 1 + 0.06f * std::sin(motion.small);
    return {held * 1.1f * std::sin(4.4f * Pi * heldFor), held * 0.7f * std::sin(3.4f * Pi * heldFor + 0.5f)};
}

/// Makes the flag flap for a few seconds, from just before it has unfurled. Returns whether it is unfurling
/// or flapping.
bool VaelLandmarkFlag::Flourish(VaelFlagCloth::Motion& motion, Shake& shake) const {
    auto since = float(Time::Now() - letGo) - LetGoSeconds + EarlyFlourish;
    if (letGo < 0 || since <= 0 || since >= FlourishSeconds + EarlyFlourish) return letGo >= 0 && since <= 0;
    float rush = 1 - std::exp(-since / 0.35f);
    motion.big += 2 * Pi * rush;
    motion.flutter += 4 * Pi * rush;
    motion.amplitude = std::max(motion.amplitude, 1 + 0.9f * std::exp(-since / 0.55f));
    shake.roll += 2.6f * std::exp(-since / 0.45f) * std::sin(-3 * Pi * since);
    shake.pitch += 0.8f * std::exp(-since / 0.4f) * std::sin(3.8f * Pi * since + 1);
    return true;
}

void VaelLandmarkFlag::Draw(const VaelFlagCloth::Motion& motion, bool near) {
    bool fine = near && !Graphics::Software();
    if (!sheet || sheet->Fine() != fine) {
        sheet.emplace(width, fine);
        cloth->mesh = sheet->GetMesh();
    }
    sheet->Shape(tangle, motion);
    drawn = true;
}

/// The player aims at a free cloth where it hangs, and at a wound one round its pole.
void VaelLandmarkFlag::FitAim() {
    aim->SetBox({Lerp(width / 2, 0.05f, tangle), 1.2175f, 0},
                {Lerp(width + 0.6f, 0.9f, tangle), 2.435f, 0.7f + 0.2f * tangle});
}

/// The lamp is dark while the flag unfurls, then blinks twice, then stays lit.
void VaelLandmarkFlag::Light() {
    auto since = float(Time::Now() - letGo) - LetGoSeconds;
    bool blinks = (since >= 0.2f && since < 0.32f) || (since >= 0.45f && since < 0.55f);
    bool lit = raised && (letGo < 0 || since >= 0.7f || blinks);
    Vec4 light = lit ? LampLit : Vec4(0, 0, 0, 1);
    if (lamp->values.GetVector("_EmissionColor") != light) lamp->values.Set("_EmissionColor", light);
}
