#include "play/dev/FakeCrewmate.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/tools/hand/VaelBrushDust.h"
#include "services/crew/Machine.h"
#include "world/VaelWorld.h"
#include "world/dust/strokes/WorldCrewStrokes.h"
#include "world/ground/WorldGround.h"

namespace {

// Metres: how high above a point the search for ground begins, and how far down it goes
constexpr float FromAbove = 2.5f, Down = 6;
// The least and the most metres from the soles to the middle of the body
constexpr float LowestMiddle = 0.5f, Highest = 1.5f;
constexpr double StrokeSeconds = 0.05;
constexpr float LongestDose = 0.5f; // seconds; a longer gap between strokes doesn't clean more
constexpr float Standing = 1e-6f;   // m², the square of 1 mm: a tool that moves less stands still

} // namespace

FakeCrewmate::FakeCrewmate(VaelWorld& world, uint64_t netId, const std::string& name,
                           const VaelAstronautLook& look)
    : world(world), avatar(VaelRemotePlayer::Spawn(world, netId)), netId(netId) {
    avatar->Play(name, look);
    dust = avatar->Object().Add<VaelBrushDust>();
    pose.flags = CrewPose::Grounded;
    pose.sections = 0; // not negative, because the crewmate is in this world
}

VaelRemotePlayer* FakeCrewmate::Avatar() const { return avatar; }

void FakeCrewmate::Leave() {
    if (avatar) avatar->Object().Destroy();
}

void FakeCrewmate::Stand(const MoonPlace& place, Vec3 velocity, float height) {
    if (!avatar) return;
    float soles = -avatar->Object().Get<VaelPlayerVisual>()->ModelRest().y;
    height += Clamp(soles, LowestMiddle, Highest);
    pose.position = Vec3(place.Offset({0, height, 0}));
    pose.rotation = place.Rotation();
    pose.velocity = velocity;
}

void FakeCrewmate::Drive(const MoonPlace& place, Vec3 velocity) {
    pose.driven.position = Vec3(place.position);
    pose.driven.rotation = place.Rotation();
    pose.driven.velocity = velocity;
}

void FakeCrewmate::Tell() {
    if (avatar) avatar->Receive(pose, Time::Unscaled());
}

void FakeCrewmate::Sweep(DVec3 point, Vec3 right, const Head& head, PlayerId credit) {
    double since = Time::Now() - sweptAt;
    if (!avatar || (touches && since < StrokeSeconds)) return;
    Vec3 to(point), up = Normalize(to);
    if (!touches) {
        contact = to;
        contactRight = right;
    }
    Vec3 way = to - contact;
    bool moves = LengthSquared(way) > Standing;
    float dose = head.rate > 0 ? Clamp(float(since), 0.01f, LongestDose) * head.rate : 1;
    world->crewStrokes.Apply({netId},
                             {contact, to, contactRight, right, moves ? Normalize(way) : Cross(right, up),
                              head.width, head.depth, dose, head.edge},
                             credit);
    if (dust && (moves || !touches)) dust->EmitContact(to, up, right, way, head.width, head.depth);
    touches = true;
    contact = to;
    contactRight = right;
    sweptAt = Time::Now();
}

MoonPlace FakeCrewmate::Ground(const VaelWorld& world, DVec3 near, Vec3 ahead) {
    MoonPlace place(near, ahead);
    RayHit hit;
    auto stands = [](const Collider& collider) { return !collider.AttachedBody(); };
    if (RayCast(place.Offset({0, FromAbove, 0}), -place.up, Down, hit, {}, stands))
        place.position = DVec3(hit.point);
    else
        place.position = DVec3(place.up) * double(world.ground.MeshGround(place.up));
    return place;
}

VaelAstronautLook FakeCrewmate::Look(int suit, int eyes, int eyeColour) {
    return {.eyes = eyes,
            .eyeColor = VaelAstronautLook::EyePresets[size_t(eyeColour)],
            .suitColor = VaelAstronautLook::SuitPresets[size_t(suit)]};
}
