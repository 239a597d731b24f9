#include "play/tools/hand/CrewmateBrush.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/hand/VaelBrush.h"
#include "play/tools/hand/VaelBrushDust.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"

namespace {

// Seconds between two puffs of dust, between two messages to the brushed crewmate, and between two notices
// that they read
constexpr double PuffGap = 0.12, WordGap = 0.3, NoticeGap = 6;
constexpr float Near = 3;        // metres from the player; messages about points farther away are ignored
constexpr float Flat = 0.01f;    // squared length; shorter directions are ignored
constexpr Vec2 Head(0.3f, 0.1f); // metres; assumed, because messages don't say which tool it is

struct Brushed {
    static constexpr CrewKind Kind{CrewMessage::Brushed, Way::Crew};
    Vec3 point{0}; ///< from the moon's centre
    template <class V> void Visit(V& v) { v(point); }
};

void Feel(VaelWorld& world, const Brushed& told, const WorldCrew::From& from, double& nextNotice) {
    VaelWalker* player = nullptr;
    ForEachRunning<VaelBrush>([&](VaelBrush& own) { player = own.Object().Get<VaelWalker>(); });
    if (!player || !IsFinite(told.point)) return;
    DVec3 point = world.Object().ExactPosition() + DVec3(told.point);
    Vec3 way(point - player->Object().ExactPosition());
    if (Length(way) > Near) return;
    Vec3 normal = ProjectOnPlane(way, player->Up());
    normal = LengthSquared(normal) < Flat ? player->Object().ForwardAxis() : Normalize(normal);
    player->Object().Get<VaelBrushDust>()->EmitContact(
        Vec3(point), normal, Normalize(Cross(normal, player->Object().UpAxis())), Vec3(0), Head.x, Head.y);

    auto* prompts = player->Object().Get<Prompts>();
    if (!prompts || Time::Unscaled() < nextNotice) return;
    ForEachRunning<VaelRemotePlayer>([&](VaelRemotePlayer& crewmate) {
        if (Machine{crewmate.NetId()} != from.machine) return;
        nextNotice = Time::Unscaled() + NoticeGap;
        prompts->Notice(VaelLoc::F("{0} is brushing you!", crewmate.DisplayName()), 4);
    });
}

} // namespace

void CrewmateBrush::Listen(VaelWorld& world) {
    world.crew.Hears<Brushed>(
        [&world, nextNotice = 0.0](auto& from, auto& told) mutable { Feel(world, told, from, nextNotice); });
}

VaelRemotePlayer* CrewmateBrush::Find(DVec3 from, Vec3 direction, float length, GroundHit& hit) {
    VaelRemotePlayer* found = nullptr;
    ForEachRunning<VaelRemotePlayer>([&](VaelRemotePlayer& crewmate) {
        Collider* solid = crewmate.Solid(); // switched off while they are in a vehicle or lie on the ground
        RayHit ray;
        if (!solid || !solid->Running() || !solid->RayCast(from, direction, length, ray)) return;
        length = ray.distance;
        hit = {from + DVec3(direction * ray.distance), ray.normal, ray.distance, false};
        found = &crewmate;
    });
    return found;
}

void CrewmateBrush::Brush(VaelWorld& world, const VaelRemotePlayer& crewmate, const GroundHit& hit,
                          Vec3 right, Vec2 head, VaelBrushDust& dust) {
    double now = Time::Now();
    if (now >= nextPuff) {
        nextPuff = now + PuffGap;
        dust.EmitContact(Vec3(hit.point), hit.normal, right, Cross(right, hit.normal) * 0.3f, head.x, head.y);
    }
    if (now < nextWord) return;
    nextWord = now + WordGap;
    world.crew.SendTo(Machine{crewmate.NetId()}, Brushed{Vec3(hit.point - world.Object().ExactPosition())});
}
