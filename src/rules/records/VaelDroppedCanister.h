#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "rules/records/CapsuleHolder.h"
#include "rules/records/Ids.h"
#include "rules/records/VaelCargo.h"
#include "services/crew/PlayerId.h"

/// A dust capsule, as the world keeps, saves and sends it.
struct VaelDroppedCanister {
    CapsuleId id;
    PlayerId owner; ///< who packed it
    double kilograms = 0, capacity = 0;
    Vec3 position, up{0, 1, 0};        ///< where it rests, from the world's centre; stays while it is carried
    bool physicalPose = false;         ///< it has settled by itself; else its views choose how it stands
    Quat rotation;                     ///< of a physical pose
    VaelCargo cargo = VaelCargo::Dust; ///< saves keep it apart
    CapsuleHolder holder;              ///< who has it; not saved

    // Game times, neither saved nor sent: what a save brings is old and cold
    static constexpr double LongAgo = -600;
    double createdAt = LongAgo;  ///< when it was made
    double restsSince = LongAgo; ///< when it came to rest here

    bool IsDust() const { return cargo == VaelCargo::Dust; }

    /// Whether it may enter the world: then it can be saved, too.
    bool Sound() const;

    template <class V> void Visit(V& v) {
        v(id, owner, kilograms, capacity, cargo, holder);
        if (!v.Reading) v.Check(Sound(), "Canister record");
    }
    /// Belts move it on each machine by themselves.
    template <class V> void VisitMoving(V& v) {
        v(position, up, physicalPose, rotation);
        if (v.Reading) Straighten();
        v.Check(Sound(), "Canister record");
    }
    template <class V> void VisitSaved(V& v) {
        v(id, owner, kilograms, capacity, position, up);
        if (v.Since(11)) v(physicalPose, rotation);
        if (v.Reading) Straighten();
        v.Check(Sound(), "Canister record");
    }

private:
    void Straighten(); ///< brings directions that are nearly of length 1 to it
};
