#pragma once
#include "rules/records/StorageId.h"
#include "services/crew/PlayerId.h"

/// The player who has a capsule, and where that player keeps it.
struct CapsuleHolder {
    enum class Place : uint8_t {
        Hand,
        Flight, ///< thrown or knocked aside, and not at rest yet
        Sling,  ///< on the player's suit; not used so far
        Vehicle
    };

    PlayerId player; ///< none if nobody has the capsule
    Place place = Place::Hand;
    StorageId vehicle; ///< the one on which it is loaded, for `Place::Vehicle`

    explicit operator bool() const { return bool(player); }
    bool operator==(const CapsuleHolder&) const = default;

    template <class V> void Visit(V& v) {
        v(player, place, vehicle);
        v.Check(place <= Place::Vehicle, "Capsule holder");
    }
};
