#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "rules/records/CapsuleHolder.h"
#include "rules/records/Ids.h"
#include "rules/records/VaelCargo.h"
#include "services/crew/PlayerId.h"

/// A capsule, as the world keeps, saves and sends it.
struct VaelDroppedCanister {
    CapsuleId id;
    PlayerId owner; ///< the player who packed it, or whose dust a machine packed
    double kilograms = 0, capacity = 0;
    Vec3 position, up{0, 1, 0}; ///< from the world's centre; stays as it was while a player has the capsule
    bool physicalPose = false;  ///< whether `rotation` is exact; otherwise it stands upright
    Quat rotation;              ///< only used with `physicalPose`
    VaelCargo cargo = VaelCargo::Dust; ///< saved in a list of its own
    CapsuleHolder holder;              ///< the player who has it, if any; not saved

    // Game times in seconds, neither saved nor sent. Capsules from a save count as made and laid down long
    // ago, so stone in them has cooled.
    static constexpr double LongAgo = -600;
    double createdAt = LongAgo;  ///< when it was made
    double restsSince = LongAgo; ///< about when it came to rest here

    bool IsDust() const { return cargo == VaelCargo::Dust; }

    /// Whether the record is valid. Only a valid one may enter the world, since a save would leave out any
    /// other.
    bool Sound() const;

    template <class V> void Visit(V& v) {
        v(id, owner, kilograms, capacity, cargo, holder);
        if (!v.Reading) v.Check(Sound(), "Canister record");
    }
    /// These fields are left out of the checksums by which a crew compares its capsules, since each computer
    /// moves those on belts by itself.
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
    void Straighten(); ///< normalises `up` and `rotation`
};
