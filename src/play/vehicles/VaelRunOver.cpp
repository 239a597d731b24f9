#include "play/vehicles/VaelRunOver.h"
#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/player/LocalPlayer.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/look/VaelAstronautAppearance.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/Ride.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/pose/PoseMaths.h"
#include "services/audio/VaelOneShot.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/WorldDust.h"
#include "world/ground/WorldGround.h"

#include <random>

namespace {

// A player takes `GetUpSeconds` to get up, and is dazed for `DazedSeconds` after that. The stars shrink in
// the last `StarsShrink` seconds.
constexpr float GetUpSeconds = 0.75f, DazedSeconds = 2.6f, StarsShrink = 0.5f;
// In seconds. A crewmate whose fall was predicted counts as down for `PredictSeconds`, even if their computer
// doesn't report it. A player can't be knocked over again until `AgainSeconds` after they began to get up.
constexpr float PredictSeconds = 1.2f, AgainSeconds = 1.2f;
// A fallen player gets up after lying still for `StillSeconds`, `GroundSeconds` after landing, or
// `MostSeconds` after the fall began, whichever comes first.
constexpr float StillSeconds = 0.4f, GroundSeconds = 2, MostSeconds = 9;
// In seconds. Crewmates get up here `CrewUpDelay` after their computers report it, but are down for at least
// `CrewLeastDown`. They can't fall again until `CrewAgain` after they began to get up. The pull on their
// bodies grows to its full strength in `CrewPullSeconds`.
constexpr float CrewUpDelay = 0.18f, CrewLeastDown = 0.3f, CrewAgain = 0.6f, CrewPullSeconds = 0.6f;
// The fewest seconds between two thuds
constexpr double ThudGap = 0.15;
// A body that is slower than `StillSpeed` (m/s) and `StillTurn` (rad/s) lies still. Impacts above
// `SoftImpact` make a sound, and those above `HardImpact` count as landing (m/s).
constexpr float StillSpeed = 0.6f, StillTurn = 2, SoftImpact = 2, HardImpact = 2.5f;
// How fast a vehicle throws an astronaut along the ground, and up, in m/s: a basic speed, what each m/s of
// the vehicle adds, and the most
constexpr float Along = 2, AlongPerSpeed = 0.9f, MostAlong = 16;
constexpr float Rise = 2.5f, RisePerSpeed = 0.22f, MostRise = 5;
// The rate, per second, at which a falling crewmate's body is pulled to where their computer reports it
constexpr float CrewPull = 4.5f;
// Metres. Vehicles within `VehiclesNear` of a fallen player may pass through them: through the limbs until
// `LimbRoom` away from the hips, and through the standing body until `VehicleRoom` away from it. A player who
// has sunk `Lost` into the ground gets up.
constexpr float VehiclesNear = 20, VehicleRoom = 0.2f, LimbRoom = 1.3f, Lost = 2.5f;
// In metres. A hit counts as landing only if the hips are less than `LyingHeight` above the ground or floor.
// A player who gets up has their feet at most `StandingHeight` below where they lay.
constexpr float LyingHeight = 0.8f, StandingHeight = 1;
constexpr float LowestEyes = 0.1f; // metres above the dust, for the view of a player who falls or lies
// Metres: the radius of the ring of stars, its height above the head's bone, how far the stars bob up and
// down, and their size
constexpr float StarRing = 0.34f, StarHeight = 0.26f, StarBob = 0.04f, StarSize = 0.1f;
// How many stars circle round the head of a player who is down or dazed
constexpr int Stars = 5;

Vec3 Flattened(Vec3 way, Vec3 up) { return ProjectOnPlane(way, up); }
DVec3 Between(DVec3 from, DVec3 to, float share) { return from + (to - from) * double(share); }

float Random(float low, float high) {
    static std::mt19937 random{11};
    return std::uniform_real_distribution(low, high)(random);
}

const std::shared_ptr<Mesh>& StarMesh() {
    static const auto mesh = [] {
        MeshData star;
        star.positions.push_back(Vec3(0));
        for (uint32_t i = 1; i <= 10; i++) {
            float angle = float(i - 1) * Pi / 5 + Pi / 2, radius = i % 2 ? 0.5f : 0.22f;
            star.positions.emplace_back(std::cos(angle) * radius, std::sin(angle) * radius, 0);
            star.indices.insert(star.indices.end(), {0, i % 10 + 1, i});
        }
        return std::make_shared<Mesh>("Dizzy star", std::move(star));
    }();
    return mesh;
}

std::vector<Collider*> SolidParts(const SceneObject& vehicle) {
    std::vector<Collider*> parts = vehicle.AllInChildren<Collider>(false);
    std::erase_if(parts, [](Collider* part) { return part->Trigger(); });
    return parts;
}

bool Contains(const std::vector<Ref<Collider>>& list, const Collider* collider) {
    return std::ranges::any_of(list, [&](const auto& one) { return one.Get() == collider; });
}

} // namespace

// The astronaut

bool VaelRunOver::IsFlat(const SceneObject& astronaut) {
    auto* fall = astronaut.Get<VaelRunOver>();
    return fall && fall->Flat();
}

bool VaelRunOver::SetUp() {
    if (model) return true;
    walker = Object().Get<VaelWalker>();
    visual = Object().Get<VaelPlayerVisual>();
    if (!visual || !visual->animator) return false;
    model = visual->animator->Object();
    ragdoll.emplace(*model);
    SceneObject* hips = VaelGloveArm::Bone(*model, BoneRole::Hips);
    if (!hips) return false;
    std::vector<SceneObject*> bones{hips};
    for (size_t i = 0; i < bones.size(); i++) {
        skeleton.push_back({*bones[i], Quat(1, 0, 0, 0)});
        for (SceneObject* child : bones[i]->Children()) bones.push_back(child);
    }
    return true;
}

float VaelRunOver::Since(double time) const { return float(Time::Now() - time); }
bool VaelRunOver::Flat() const {
    return knocked || (crewmate && (reportedFlat || Time::Now() < predictedUntil));
}
bool VaelRunOver::JustUp() const { return !Flat() && Since(upSince) < AgainSeconds; }
DVec3 VaelRunOver::BodyAt() const {
    return down && ragdoll->Active() ? ragdoll->Hips()->ExactPosition() : Object().ExactPosition();
}
Vec3 VaelRunOver::BodyVelocity() const {
    return down && ragdoll->Active() ? ragdoll->Hips()->Velocity() : Vec3(0);
}

// Falling

Vec3 VaelRunOver::Launch(Vec3 up, Vec3 vehicleVelocity, DVec3 vehicle, DVec3 astronaut) {
    Vec3 moving = Flattened(vehicleVelocity, up), away = Flattened(Way(vehicle, astronaut), up);
    float speed = Length(moving);
    Vec3 way = (speed > 0.1f ? moving / speed * 0.8f : Vec3(0)) + Normalize(away) * 0.45f;
    if (LengthSquared(way) < 1e-4f) way = MoonPlace(astronaut).ahead;
    return Normalize(way) * std::min(Along + AlongPerSpeed * speed, MostAlong) +
           up * std::min(Rise + RisePerSpeed * speed, MostRise);
}

bool VaelRunOver::Knock(std::string_view by, Vec3 launch) {
    if (crewmate || knocked || down || JustUp() || !SetUp()) return false;
    if (walker && (!walker->Running() || !walker->Knock())) return false;
    if (!GoDown(launch)) {
        if (walker) walker->Recover();
        return false;
    }
    knocked = true;
    if (auto* prompts = Object().Get<Prompts>()) prompts->Notice(VaelLoc::F("Knocked flying by {0}!", by), 4);
    return true;
}

void VaelRunOver::Predict(Vec3 launch) {
    if (!crewmate || Flat()) return;
    predictedLaunch = launch;
    predictedUntil = Time::Now() + double(PredictSeconds);
}

bool VaelRunOver::GoDown(Vec3 velocity) {
    if (!SetUp()) return false;
    if (gettingUp) FinishGettingUp();
    MoonPlace here(Object().ExactPosition(), Object().ForwardAxis());
    here.Face(velocity);
    RememberView();
    visual->animator->SetEnabled(false);
    visual->ragdoll = true;
    model->SetParent(nullptr, Keep::WorldPose);

    float strength = std::min(Length(velocity) / 10, 1.0f);
    Vec3 spin = here.Right() * -Random(2.5f, 7.5f) * (0.5f + 0.5f * strength) + here.up * Random(-3, 3) +
                here.ahead * Random(-2.5f, 2.5f);
    if (!ragdoll->Start(velocity, spin, 0.3f + 1.5f * strength)) {
        Reattach();
        return false;
    }
    // A crewmate's limbs don't collide with this computer's player.
    if (VaelWalker* own = crewmate ? LocalPlayer() : nullptr)
        ragdoll->Ignore(*own->Object().Get<CapsuleCollider>(), true);
    down = true;
    downSince = Time::Now();
    landedAt = crewUpSince = -99;
    stillFor = 0;
    ClearVehicles(here.position);
    ShowEyes(VaelAstronautLook::KnockedOut);
    return true;
}

/// Lets vehicles nearby pass through the player's limbs until they are apart. Otherwise the one that hit the
/// player would hit them again from inside.
void VaelRunOver::ClearVehicles(DVec3 from) {
    for (Ride* ride : FindAll<Ride>()) {
        if (Distance(ride->Object().ExactPosition(), from) > double(VehiclesNear)) continue;
        for (Collider* part : SolidParts(ride->Object())) {
            if (Contains(clearing, part)) continue;
            clearing.emplace_back(part);
            ragdoll->Ignore(*part, true);
        }
    }
}

void VaelRunOver::LetVehiclesHit(bool all) {
    Bounds room = Bounds::Around(Vec3(BodyAt()), Vec3(2 * LimbRoom));
    std::erase_if(clearing, [&](const Ref<Collider>& part) {
        if (part && part->Running() && !all && part->WorldBounds().Intersects(room)) return false;
        if (part) ragdoll->Ignore(*part, false);
        return true;
    });
}

void VaelRunOver::PhysicsStep() {
    MakeRoomForWalker();
    if (!down || !ragdoll->Active()) return;
    Vec3 at(0);
    float gravity = walker ? walker->Gravity() : visual->world ? visual->world->settings.gravity : 1.62f;
    float impact = ragdoll->Fall(gravity, at);
    if (impact > SoftImpact && Time::Now() >= nextThud) {
        nextThud = Time::Now() + ThudGap;
        if (auto library = VaelOneShot::Library())
            VaelOneShot::Play(library->land, DVec3(at), 0.35f + 0.45f * Clamp01((impact - 2) / 6),
                              Random(0.72f, 0.88f), 30);
    }
    // A player who is in mid-air when they hit a wall or a vehicle hasn't landed.
    if (impact > HardImpact && landedAt < 0 && Distance(BodyAt(), Feet(BodyAt())) < double(LyingHeight))
        landedAt = Time::Now();
    if (crewmate && !simulated)
        ragdoll->Pull(Object().ExactPosition(), reportedVelocity,
                      Clamp01(Since(downSince) / CrewPullSeconds) * CrewPull);
    if (walker) walker->FollowRagdoll(ragdoll->Hips()->ExactPosition());
    if (Since(downSince) > 0.4f && !clearing.empty()) LetVehiclesHit(false);
    bool still = ragdoll->Speed() < StillSpeed && ragdoll->Turning() < StillTurn;
    stillFor = still ? stillFor + Time::PhysicsDelta() : 0;
}

/// A vehicle may be where the player will stand up. While they lie and get up, vehicles nearby pass through
/// their standing body, and go on doing so until the two are apart.
void VaelRunOver::MakeRoomForWalker() {
    if (!walker || (passing.empty() && !down && !gettingUp)) return;
    auto& capsule = *Object().Get<CapsuleCollider>();
    if (down || gettingUp) {
        for (Ride* ride : FindAll<Ride>()) {
            if (Distance(ride->Object().ExactPosition(), Object().ExactPosition()) > double(VehiclesNear))
                continue;
            for (Collider* part : SolidParts(ride->Object())) {
                if (Contains(passing, part)) continue;
                passing.emplace_back(part);
                Collider::Ignore(*part, capsule);
            }
        }
        return;
    }
    Bounds room = capsule.WorldBounds();
    room.Grow(VehicleRoom);
    std::erase_if(passing, [&](const Ref<Collider>& part) {
        if (part && part->Running() && part->WorldBounds().Intersects(room)) return false;
        if (part) Collider::Ignore(*part, capsule, false);
        return true;
    });
}

// Getting up

void VaelRunOver::Update() {
    if (down && (!ragdoll->Active() || (walker && !walker->Knocked()))) return EndAtOnce();
    if (crewmate) return WatchCrewmate();
    if (!down || !Settled()) return;
    Body& hips = *ragdoll->Hips();
    MoonPlace place(hips.ExactPosition(), Object().ForwardAxis());
    Vec3 toHead = Flattened(Way(hips.Object(), *ragdoll->Head()), place.up);
    if (Length(toHead) > 0.1f) place.Face(toHead);
    GetUp(Feet(place.position), place.ahead);
}

void VaelRunOver::WatchCrewmate() {
    if (simulated) reportedFlat = down && !Settled();
    if (Flat() && !down && !gettingUp && Since(upSince) >= CrewAgain) {
        bool predicted = Time::Now() < predictedUntil && predictedLaunch != Vec3(0);
        // No vehicle throws a player faster than `most`.
        float speed = Length(reportedVelocity), most = MostAlong + MostRise;
        GoDown(predicted ? predictedLaunch : reportedVelocity * (most / std::max(speed, most)));
    }
    if (Flat() || !down) {
        crewUpSince = -99;
        return;
    }
    if (crewUpSince < 0) crewUpSince = Time::Now();
    if (Since(crewUpSince) >= CrewUpDelay && Since(downSince) > CrewLeastDown)
        GetUp(Feet(Object().ExactPosition()), Object().ForwardAxis());
}

bool VaelRunOver::Settled() const {
    VaelWorld* world = visual->world;
    DVec3 hips = ragdoll->Hips()->ExactPosition();
    bool lost = world && world->ground.Ready() &&
                Length(hips) < double(world->ground.MeshGround(MoonPlace::UpAt(hips)) - Lost);
    return stillFor >= StillSeconds || (landedAt > 0 && Since(landedAt) > GroundSeconds) ||
           Since(downSince) > MostSeconds || lost;
}

/// Returns where the player's feet go: on the ground below, or on what stands on it. A player who hangs over
/// an edge gets up in mid-air, and falls from there.
DVec3 VaelRunOver::Feet(DVec3 near) const {
    Vec3 up = MoonPlace::UpAt(near);
    VaelWorld* world = visual->world;
    double ground = world && world->ground.Ready() ? double(world->ground.MeshGround(up)) : 0;
    RayHit hit;
    auto still = [](const Collider& collider) {
        const Body* body = collider.AttachedBody();
        return !body || body->Kinematic();
    };
    bool found = RayCast(near + DVec3(up * 1.2f), -up, 5, hit, {.layers = 1}, still);
    double height = found ? Length(near) + 1.2 - double(hit.distance) : ground;
    return DVec3(up) * std::max({height, ground, Length(near) - double(StandingHeight)});
}

void VaelRunOver::GetUp(DVec3 feet, Vec3 facing) {
    for (Bone& bone : skeleton) {
        if (bone.object) bone.lying = bone.object->LocalRotation();
    }
    lyingHips = skeleton[0].object->ExactPosition();
    lyingTurn = skeleton[0].object->Rotation();
    LetVehiclesHit(true);
    ragdoll->Stop();
    knocked = down = false;
    gettingUp = true;
    upSince = Time::Now();
    if (walker) walker->StandUp(feet, facing);
    Reattach();
    ShowEyes(VaelAstronautLook::Dazed);
}

void VaelRunOver::FinishGettingUp() {
    gettingUp = false;
    if (walker) walker->Recover();
}

void VaelRunOver::EndAtOnce() {
    LetVehiclesHit(true);
    ragdoll->Stop();
    Reattach();
    knocked = down = gettingUp = false;
    upSince = Time::Now();
    if (walker) walker->Recover();
    ShowEyes(-1);
}

/// Gives the player's body back to the animation.
void VaelRunOver::Reattach() {
    model->SetParent(&Object(), Keep::WorldPose);
    model->SetLocalPose(DVec3(visual->ModelRest()), Quat(1, 0, 0, 0), Vec3(1));
    visual->animator->SetEnabled(true);
    visual->ragdoll = false;
}

void VaelRunOver::ShowEyes(int style) {
    if (style == shownEyes) return;
    shownEyes = style;
    if (auto* appearance = model->InChildren<VaelAstronautAppearance>()) appearance->OverrideEyes(style);
}

void VaelRunOver::OnDisabled() {
    if (!model) return;
    if (!visual) { // the player has left the world, so the rag doll goes, too
        ragdoll->Stop();
        return model->Destroy();
    }
    if (down || gettingUp) EndAtOnce();
    ShowEyes(-1);
    predictedUntil = upSince = -99;
    for (const auto& part : passing) {
        if (part) Collider::Ignore(*part, *Object().Get<CapsuleCollider>(), false);
    }
    passing.clear();
}

// Drawing

void VaelRunOver::LateUpdate() {
    if (!model) return;
    if (gettingUp) BlendUp();
    PlaceView();
    if (shownEyes == VaelAstronautLook::Dazed && Since(upSince) > GetUpSeconds + DazedSeconds) ShowEyes(-1);
    if (shownEyes >= 0) DrawStars();
}

/// Blends from how the player lay into the animation's pose.
void VaelRunOver::BlendUp() {
    float t = Since(upSince) / GetUpSeconds;
    if (t >= 1) return FinishGettingUp();
    float s = Smoothstep(t);
    SceneObject& hips = *skeleton[0].object;
    hips.SetPose(Between(lyingHips, hips.ExactPosition(), s), Slerp(lyingTurn, hips.Rotation(), s));
    for (size_t i = 1; i < skeleton.size(); i++) {
        SceneObject* bone = skeleton[i].object;
        if (bone) bone->SetLocalRotation(Slerp(skeleton[i].lying, bone->LocalRotation(), s));
    }
}

void VaelRunOver::RememberView() {
    SceneObject* head = VaelGloveArm::Bone(*model, BoneRole::Head);
    view.known = false;
    if (!walker || !walker->viewCamera || !head) return;
    const SceneObject& eyes = walker->viewCamera->Object();
    bool own = walker->IsFirstPersonView();
    DVec3 at = own ? eyes.ExactPosition() : walker->Where().Offset({0, walker->eyeOffset, 0});
    view.eye = head->DirectionToLocal(Way(head->ExactPosition(), at));
    view.turn = Inverse(head->Rotation()) * (own ? eyes.Rotation() : walker->Where().Rotation());
}

/// The eyes lie in front of the head, which may press them into the ground.
DVec3 VaelRunOver::AboveGround(DVec3 eyes) const {
    const VaelWorld* world = visual->world;
    if (!world || !world->ground.Ready()) return eyes;
    Vec3 up = MoonPlace::UpAt(eyes);
    float lowest = world->ground.MeshGround(up) + world->dust.VisibleHeight(Vec3(eyes)) + LowestEyes;
    return Length(eyes) < double(lowest) ? DVec3(up) * double(lowest) : eyes;
}

void VaelRunOver::PlaceView() {
    Camera* camera = walker ? walker->viewCamera.Get() : nullptr;
    if (!camera || !walker->IsFirstPersonView() || (!down && !gettingUp)) {
        view.known = false;
        return;
    }
    SceneObject& eyes = camera->Object();
    if (gettingUp) {
        if (!view.known) return;
        float s = Smoothstep(Clamp01(Since(upSince) / GetUpSeconds));
        return eyes.SetPose(Between(view.at, eyes.ExactPosition(), s), Slerp(view.shown, eyes.Rotation(), s));
    }
    const SceneObject* head = ragdoll->Head();
    if (!head) return;
    // The view is turned half upright, so that the player keeps an idea of where the ground is.
    Quat turn = head->Rotation() * view.turn;
    Vec3 ahead = turn * Forward, up = turn * Up;
    up = Slerp(up, MoonPlace::UpAt(head->ExactPosition()), 0.5f);
    if (LengthSquared(Cross(ahead, up)) > 1e-4f) turn = Look(ahead, up);
    view.shown = view.known ? Slerp(view.shown, turn, Ease(9, Time::Delta())) : turn;
    view.at = AboveGround(head->ExactPosition() + DVec3(head->DirectionToWorld(view.eye)));
    view.known = true;
    eyes.SetPose(view.at, view.shown);
}

void VaelRunOver::DrawStars() const {
    float left = GetUpSeconds + DazedSeconds - Since(upSince);
    float scale = down ? 1 : Clamp01(left / StarsShrink);
    const Camera* camera = Camera::Main();
    if (!camera || scale <= 0 || (walker && walker->IsFirstPersonView())) return;
    static const auto material = std::make_shared<Material>("Line");
    ShaderValues gold;
    gold.Set("_Color", Colour{1, 0.86f, 0.3f, 1});

    SceneObject* head = VaelGloveArm::Bone(*model, BoneRole::Head);
    DVec3 middle = head ? head->ExactPosition() : Object().ExactPosition();
    Vec3 up = MoonPlace::UpAt(middle), seen = camera->Object().ForwardAxis();
    Vec3 right = Normalize(Cross(up, seen));
    if (right == Vec3(0)) right = Object().RightAxis();
    auto time = float(Time::Now());
    for (int i = 0; i < Stars; i++) {
        float angle = float(i) * 2 * Pi / Stars + 4.2f * time;
        Vec3 at = up * (StarHeight + StarBob * std::sin(7 * time + float(i))) +
                  (right * std::cos(angle) + Cross(right, up) * std::sin(angle)) * StarRing;
        Quat turn = Look(seen, up) * AxisTurn(Forward, 200 * time + 40 * float(i));
        DMat4 matrix(Compose(Vec3(0), turn, Vec3(StarSize * scale)));
        matrix[3] = DVec4(middle + DVec3(at), 1);
        DrawMesh(StarMesh(), 0, material, matrix, {.castShadows = CastShadows::Off}, &gold);
    }
}
