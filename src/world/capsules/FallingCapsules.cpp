#include "world/capsules/FallingCapsules.h"
#include "engine/core/Time.h"
#include "rules/building/BuiltBase.h"
#include "rules/building/VaelFoundationModule.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldCapsules.h"
#include "world/conveyors/WorldBelts.h"
#include "world/crew/WorldCrew.h"

#include <algorithm>

namespace {

constexpr double StepTakes = 1;   // milliseconds per frame, about; thousands may fall at once
constexpr float Height = 0.56f;   // metres from a capsule's foot to that of one on top of it
constexpr int HighestStack = 100; // capsules

} // namespace

void FallingCapsules::LetFall(Vec3 point, float metres, FunctionRef<bool(Vec3)> lay) {
    std::vector<const VaelDroppedCanister*> near;
    world.capsules.NearbyCapsules(point, metres, near);
    for (const VaelDroppedCanister* capsule : near) {
        if (lay(capsule->position)) LetFall(capsule->id);
    }
}

void FallingCapsules::Step() {
    for (Stopwatch spent; !loose.empty() && spent.Milliseconds() < StepTakes;) {
        CapsuleId id = loose.extract(loose.begin()).value();
        world.belts.riding.BoardOne(id);
        bool lies = world.capsules.Find(id) && !world.capsules.IsCapsuleCarried(id);
        if (lies && !world.belts.Traffic().WayOf(id) && world.crew.IsHost()) Lower(id);
    }
}

/// Lowers a capsule to the ground, or onto a structure or other capsules below it.
void FallingCapsules::Lower(CapsuleId id) {
    constexpr float Hair = 0.05f; // metres by which it may already lie below the floor that carries it
    Vec3 from = world.capsules.Find(id)->position, up = Normalize(from);
    from += up * Hair;
    float drop = world.belts.BeltGround(from).value_or(Hair);
    // Belts pass over a catwalk's railings, but capsules lie between them.
    world.belts.StructuresNear(from, drop, [&](const BuiltPiece& piece) {
        if (!piece.module || !piece.module->catwalkDeck) return;
        Vec3 local = piece.Placed().ToLocal(from);
        if (local.y >= 0 && piece.module->Contains({local.x, local.z})) drop = std::min(drop, local.y);
    });
    PutOnTop(id, from - up * drop, up);
    bool fell = Dot(from - world.capsules.Find(id)->position, up) >= 2 * Hair;
    if (fell) LetFall(from + up * Height, Height / 2, [](Vec3) { return true; }); // those that stood on it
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
    // One that stands on another begins 0.56 m above it, or a little higher if dust lies there. One that is
    // farther aside stands on something else, such as the edge of a deck.
    constexpr float Above = 0.6f, Within = 0.2f;
    std::vector<const VaelDroppedCanister*> found;
    world.capsules.NearbyCapsules(place, Within, found);
    if (!found.empty()) return; // it is still there, or another one has its place
    for (;;) {
        world.capsules.NearbyCapsules(place + up * Above, Within, found);
        if (found.empty()) return;
        VaelDroppedCanister next = *found.front();
        if (next.physicalPose || world.belts.Traffic().WayOf(next.id)) return;
        // A guest's capsule may point anywhere, even down. Only a stack that rises has an end.
        if (Length(next.position) <= Length(place)) return;
        world.capsules.MoveCapsuleRecord(next.id, place, up);
        place = next.position;
        up = next.up;
    }
}
