#include "world/capsules/FallingCapsules.h"
#include "engine/core/Time.h"
#include "rules/building/BuiltBase.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelFoundationModule.h"
#include "rules/conveyors/BeltObstacles.h"
#include "rules/vehicles/GaragePlan.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldCapsules.h"
#include "world/conveyors/WorldBelts.h"
#include "world/crew/WorldCrew.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

namespace {

constexpr double StepTakes = 1;   // milliseconds per frame, about; thousands may fall at once
constexpr float Height = 0.56f;   // metres from a capsule's foot to that of one on top of it
constexpr float Radius = 0.18f;   // metres, of a capsule
constexpr int HighestStack = 100; // capsules
constexpr double HeardWithin = 1; // seconds until all guests see that a capsule was taken

/// Whether a place, in a structure's own frame, is in a garage's hall or below it. Only there is the floor
/// raised.
bool InHall(const BuiltPiece& piece, Vec3 local) {
    Bounds hall = garage_plan::Hall;
    hall.Grow(garage_plan::Wall);
    return piece.kind == structure::Garage && local.y < BoundsOf(piece).size.y &&
           hall.Contains({local.x, hall.low.y, local.z});
}

/// The place on top of a foundation, or on the floor of a garage's hall, for one that is inside it.
std::optional<Vec3> FloorAbove(const BuiltPiece& piece, Vec3 place) {
    Vec3 local = piece.Placed().ToLocal(place);
    Vec2 at(local.x, local.z);
    float floor = local.y;
    if (InHall(piece, local)) floor = garage_plan::Hall.low.y;
    if (piece.module && piece.module->Concrete() && piece.module->Contains(at))
        floor = piece.module->SurfaceHeight(at);
    if (local.y >= floor || local.y < -Height) return {}; // or it is in the open, between a foundation's legs
    return piece.Placed().ToWorld({at.x, floor, at.y});
}

} // namespace

void FallingCapsules::LetFall(Vec3 point, float metres, FunctionRef<bool(Vec3)> lay) {
    std::vector<const VaelDroppedCanister*> near;
    world.capsules.NearbyCapsules(point, metres, near);
    for (const VaelDroppedCanister* capsule : near) {
        if (lay(capsule->position)) LetFall(capsule->id);
    }
}

void FallingCapsules::Step() {
    constexpr float Apart = 0.4f; // metres; one that was set down nearer may carry what is above the gap
    std::vector<const VaelDroppedCanister*> found;
    while (!gaps.empty() && Time::Unscaled() > gaps.front().nextLook) {
        Gap gap = gaps.front();
        gaps.pop_front();
        world.capsules.NearbyCapsules(gap.place, Apart, found);
        if (found.empty() && Fill(gap)) gaps.push_back(gap);
    }
    for (Stopwatch spent; !loose.empty() && spent.Milliseconds() < StepTakes;) {
        CapsuleId id = loose.extract(loose.begin()).value();
        world.belts.riding.BoardOne(id);
        bool lies = world.capsules.Find(id) && !world.capsules.IsCapsuleCarried(id);
        if (lies && !world.belts.Traffic().WayOf(id) && world.crew.IsHost()) Lower(id);
    }
}

/// Lowers a capsule to the ground, or onto a structure or other capsules below it, unless it lies already.
void FallingCapsules::Lower(CapsuleId id) {
    constexpr float Hair = 0.1f;             // metres that it may be above what carries it, as on slopes
    constexpr float Inside = Radius - 0.05f; // metres from its middle to a point that is in nothing else
    const VaelDroppedCanister& capsule = *world.capsules.Find(id);
    Vec3 was = capsule.position, up = Normalize(was);
    Vec3 axis = capsule.physicalPose ? capsule.rotation * Up : up; // a thrown one may lie on its side or lean
    Vec3 from = was + axis * (Height / 2) - up * Inside;
    float foot = Height / 2 * std::abs(Dot(axis, up)) + Radius * Length(Cross(axis, up)) - Inside;
    float drop = world.belts.BeltGround(from).value_or(0);
    // Belts pass over a catwalk's railings and a garage's roof, but capsules lie below them.
    world.belts.StructuresNear(from, drop, [&](const BuiltPiece& piece) {
        Vec3 local = piece.Placed().ToLocal(from);
        float floor = 0;
        if (InHall(piece, local))
            floor = garage_plan::Hall.low.y;
        else if (!piece.module || !piece.module->catwalkDeck || !piece.module->Contains({local.x, local.z}))
            return;
        if (local.y >= floor) drop = std::min(drop, local.y - floor);
    });
    if (drop < foot + Hair) return;
    PutOnTop(id, OutOfMachines(from - up * drop), up);
    LetFall(was + up * Height, Height / 2, [](Vec3) { return true; }); // those that stood on it
}

const BuiltPiece* FallingCapsules::InWay(Vec3 place) const {
    constexpr float Uneven = 0.1f; // metres by which the ground may rise below a capsule
    Vec3 middle = place + Normalize(place) * ((Height + Uneven) / 2);
    const BuiltPiece* found = nullptr;
    world.belts.StructuresNear(place, Height, [&](const BuiltPiece& piece) {
        if (found && !found->module) return;
        if (StandsIn(piece, middle, {2 * Radius, Height - Uneven, 2 * Radius}, piece.rotation))
            found = &piece;
    });
    return found;
}

Vec3 FallingCapsules::OutOfMachines(Vec3 place) const {
    const BuiltPiece* around = InWay(place);
    if (!around) return place;
    if (std::optional<Vec3> floor = FloorAbove(*around, place)) {
        place = *floor;
        around = InWay(place);
    }
    bool machine = around && !around->module && around->kind != structure::Garage;
    return machine ? Beside(*around, place) : place;
}

/// Returns the nearest place beside a machine where nothing else stands. If there is none, returns the place
/// as it is.
Vec3 FallingCapsules::Beside(const BuiltPiece& machine, Vec3 place) const {
    constexpr float Higher = 1; // metres by which the ground there may be higher
    Vec3 at = machine.Placed().ToLocal(place), half = BoundsOf(machine).size / 2.0f + Radius + 0.01f;
    std::array sides{Vec3(half.x, at.y, at.z), Vec3(-half.x, at.y, at.z), Vec3(at.x, at.y, half.z),
                     Vec3(at.x, at.y, -half.z)};
    std::ranges::sort(sides, {}, [&](Vec3 side) { return Distance(side, at); });
    for (Vec3 side : sides) {
        Vec3 beside = machine.Placed().ToWorld(side), up = Normalize(beside);
        beside += up * Higher;
        std::optional<float> drop = world.belts.BeltGround(beside);
        if (drop && !InWay(beside - up * *drop)) return beside - up * *drop;
    }
    return place;
}

void FallingCapsules::PutOnTop(CapsuleId id, Vec3 place, Vec3 up) {
    // A guest's capsule may point anywhere, even down.
    if (Dot(up, Normalize(place)) < 0.5f) up = Normalize(place);
    std::vector<const VaelDroppedCanister*> found;
    auto taken = [&] {
        world.capsules.NearbyCapsules(place, Height / 2, found);
        return std::ranges::any_of(
            found, [&](auto* other) { return other->id != id && !world.belts.Traffic().WayOf(other->id); });
    };
    for (int below = 0; below < HighestStack && taken(); below++) place += up * Height;
    if (place != world.capsules.Find(id)->position) world.capsules.MoveCapsuleRecord(id, place, up);
}

void FallingCapsules::LowerStack(Vec3 place, Vec3 up) {
    Gap gap{place, up, 0};
    Fill(gap);
    gaps.push_back(gap);
}

/// Moves down the capsules that stand above a gap, so that it is on top of them. Returns whether any did.
bool FallingCapsules::Fill(Gap& gap) {
    // One that stands on another begins `Height` above it, or a little higher if dust lies there. One that is
    // farther aside stands on something else, such as the edge of a deck.
    constexpr float Above = 0.6f, Within = 0.2f;
    gap.nextLook = Time::Unscaled() + HeardWithin;
    std::vector<const VaelDroppedCanister*> found;
    world.capsules.NearbyCapsules(gap.place, Within, found);
    if (!found.empty()) return false; // it is still there, or another one has its place
    for (bool filled = false;; filled = true) {
        world.capsules.NearbyCapsules(gap.place + gap.up * Above, Within, found);
        if (found.empty()) return filled;
        VaelDroppedCanister next = *found.front();
        if (next.physicalPose || world.belts.Traffic().WayOf(next.id)) return filled;
        // A guest's capsule may point anywhere, even down. Only a stack that rises has an end.
        if (Length(next.position) <= Length(gap.place)) return filled;
        world.capsules.MoveCapsuleRecord(next.id, gap.place, gap.up);
        gap.place = next.position;
        gap.up = next.up;
    }
}
