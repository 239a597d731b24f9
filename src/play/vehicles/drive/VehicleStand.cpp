#include "play/vehicles/drive/VehicleStand.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/SphereCollider.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/places/MoonPlace.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

namespace {

// Lengths are in metres
constexpr float LookAbove = 2, LookBelow = 8; // how far above and below the place to look for ground
constexpr float Uneven = 0.3f;                // how far the ground under the wheels may be from flat
constexpr float Clearance = 0.45f;            // lower things fit under the body
constexpr float RingGap = 1.5f;
constexpr int Rings = 6, PlacesARing = 10;
constexpr float Steepest = 0.72f; // cosine of the steepest slope on which a vehicle is put
constexpr float HeadRoom = 1.2f;
constexpr float LeastReach = 2.8f;
constexpr float Stones[] = {0, 0.2f, 0.4f, 0.6f}; // how high to raise a player who finds no room
// An astronaut's body, as two balls and what is between them: the heights of their middles above the soles,
// and their radius
constexpr float BodyLow = 0.45f, BodyHigh = 1.4f, BodyRadius = 0.36f;

auto OthersThan(const SceneObject& vehicle) {
    return [&vehicle](const Collider& collider) { return !collider.Object().IsUnder(vehicle); };
}

std::optional<VehicleStand> StandAt(const Body& body, const Bounds& box, DVec3 middle, Vec3 ahead) {
    MoonPlace place(middle, ahead);
    Vec3 half = box.Extents();
    auto others = OthersThan(body.Object());
    DVec3 corners[4];
    for (int i = 0; i < 4; i++) {
        Vec3 corner(i & 1 ? half.x : -half.x, LookAbove, i & 2 ? half.z : -half.z);
        DVec3 from = place.Offset(corner * Vec3(0.8f, 1, 0.8f));
        RayHit hit;
        if (!RayCast(from, -place.up, LookAbove + LookBelow, hit, {.layers = 1}, others)) return {};
        corners[i] = from - DVec3(place.up) * double(hit.distance);
    }
    Vec3 across(corners[1] - corners[0] + corners[3] - corners[2]),
        along(corners[2] - corners[0] + corners[3] - corners[1]);
    Vec3 normal = Normalize(Cross(along, across));
    float twist = Dot(Vec3(corners[0] + corners[3] - corners[1] - corners[2]), normal) / 2;
    if (Dot(normal, place.up) < Steepest || std::abs(twist) > Uneven) return {};

    DVec3 ground = (corners[0] + corners[1] + corners[2] + corners[3]) * 0.25;
    Quat rotation = Look(Normalize(along), normal);
    float high = (box.high.y - Clearance) / 2;
    DVec3 centre = ground + DVec3(normal * (Clearance + high) + rotation * Vec3(box.Centre().x, 0, 0));
    if (Overlaps(QueryShape::Box(centre, {half.x, high, half.z}, rotation), {.layers = 1}, others)) return {};
    return VehicleStand{ground - DVec3(rotation * Vec3(0, 0, box.Centre().z)), rotation};
}

} // namespace

Bounds VehicleStand::BoxOf(const Body& vehicle) {
    Bounds box;
    auto add = [&](const Collider& part, Vec3 centre, Vec3 half) {
        for (int i = 0; i < 8; i++) {
            Vec3 corner = centre + half * Vec3(i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1);
            box.Add(vehicle.Object().PointToLocal(part.Object().PointToWorld(corner)));
        }
    };
    for (Collider* collider : vehicle.Object().AllInChildren<Collider>()) {
        if (collider->Trigger()) continue;
        if (auto* solid = dynamic_cast<BoxCollider*>(collider))
            add(*solid, solid->Centre(), solid->Size() / 2.0f);
        if (auto* ball = dynamic_cast<SphereCollider*>(collider))
            add(*ball, ball->Centre(), Vec3(ball->Radius()));
    }
    return box;
}

std::optional<VehicleStand> VehicleStand::Find(const Body& vehicle, DVec3 near, Vec3 ahead) {
    Bounds box = BoxOf(vehicle);
    MoonPlace place(near, ahead);
    if (auto here = StandAt(vehicle, box, near, place.ahead)) return here;
    for (int ring = 1; ring <= Rings; ring++) {
        for (int i = 0; i < PlacesARing; i++) {
            float turn = 2 * Pi * float(i) / PlacesARing, radius = RingGap * float(ring);
            DVec3 spot = place.Offset({std::sin(turn) * radius, 0, std::cos(turn) * radius});
            if (auto there = StandAt(vehicle, box, spot, place.ahead)) return there;
        }
    }
    return {};
}

DVec3 VehicleStand::Soles(const VaelWorld& world, const SceneObject& vehicle, DVec3 spot) {
    Vec3 up = MoonPlace::UpAt(spot);
    double ground = double(world.ground.MeshGround(up));
    double from = std::max(Length(vehicle.ExactPosition()), ground) + double(HeadRoom);
    RayHit hit;
    bool found =
        RayCast(DVec3(up) * from, -up, float(from - ground), hit, {.layers = 1}, OthersThan(vehicle));
    return DVec3(up) * (found ? from - double(hit.distance) : ground);
}

bool VehicleStand::RoomToStand(DVec3 soles) {
    DVec3 up(MoonPlace::UpAt(soles));
    return !Overlaps(
        QueryShape::Capsule(soles + up * double(BodyLow), soles + up * double(BodyHigh), BodyRadius),
        {.layers = 1});
}

std::optional<DVec3> VehicleStand::Standing(DVec3 soles) {
    DVec3 up(MoonPlace::UpAt(soles));
    for (float height : Stones) {
        DVec3 raised = soles + up * double(height);
        if (RoomToStand(raised)) return raised + up * double(MiddleOfBody);
    }
    return {};
}

// The ray starts at the vehicle. Rays only hit the fronts of faces, so one that started inside a station's
// hollow wall would miss it.
bool VehicleStand::WallBetween(DVec3 middle, const SceneObject& vehicle) {
    DVec3 from = vehicle.ExactPosition() + DVec3(MoonPlace::UpAt(middle) * MiddleOfBody);
    Vec3 way(middle - from);
    RayHit hit;
    return RayCast(from, Normalize(way), Length(way), hit, {.layers = 1}, OthersThan(vehicle));
}

DVec3 VehicleStand::Beside(const VaelWorld& world, const SceneObject& vehicle, float reach, Vec3 side) {
    MoonPlace here(vehicle.ExactPosition(), side);
    auto middle = [](DVec3 soles) { return soles + DVec3(MoonPlace::UpAt(soles) * MiddleOfBody); };
    DVec3 behindWall{0}; // a place behind a wall, in case there is no other
    for (float distance : {reach, reach * 1.6f}) {
        for (int i = 0; i < 8; i++) {
            float turn = float(i) * Pi / 4;
            DVec3 soles =
                Soles(world, vehicle, here.Offset(Vec3(std::sin(turn), 0, std::cos(turn)) * distance));
            auto there = Standing(soles);
            if (there && !WallBetween(*there, vehicle)) return *there;
            if (there && behindWall == DVec3(0)) behindWall = *there;
        }
    }
    if (behindWall != DVec3(0)) return behindWall;
    float top = 0;
    for (const Collider* part : vehicle.AllInChildren<Collider>()) {
        if (part->Trigger()) continue;
        Bounds box = part->WorldBounds();
        top = std::max(top, Dot(box.Centre() - vehicle.Position(), here.up) +
                                Dot(box.Extents(), glm::abs(here.up)));
    }
    DVec3 roof = here.position + DVec3(here.up * (top + 0.05f));
    return middle(RoomToStand(roof) ? roof : Soles(world, vehicle, here.Offset({0, 0, LeastReach})));
}

void VehicleStand::LetOut(const VaelWorld& world, const Body& vehicle) {
    LetOut(world, vehicle.Object(), BoxOf(vehicle));
}

void VehicleStand::LetOut(const VaelWorld& world, const SceneObject& thing, const Bounds& box) {
    VaelWalker* player = LocalPlayer();
    if (!player || !player->Arrived() || player->Mounted() || !world.ground.Ready()) return;
    DVec3 middle = player->Object().ExactPosition();
    bool inside = false;
    for (float height : {BodyLow, MiddleOfBody, BodyHigh}) {
        DVec3 part = middle + DVec3(player->Up() * (height - MiddleOfBody));
        inside |= box.Contains(thing.PointToLocal(Vec3(part)));
    }
    if (!inside) return;
    Vec3 away = ProjectOnPlane(Vec3(middle - thing.ExactPosition()), player->Up());
    if (LengthSquared(away) < 0.01f) away = thing.RightAxis();
    float reach = std::max(box.Extents().x + 1.2f, LeastReach);
    player->Teleport(Beside(world, thing, reach, away), false);
}
