#pragma once
#include "rules/records/StorageId.h"
#include "services/crew/PlayerId.h"

/// Who has a capsule, and where.
struct CapsuleHolder {
    enum class Place : uint8_t {
        Hand,
        Flight, ///< the player threw it, and it hasn't come to rest
        Sling,  ///< carried on the player's suit
        Vehicle
    };

    PlayerId player; ///< none: it is free
    Place place = Place::Hand;
    StorageId vehicle; ///< that it is loaded on

    explicit operator bool() const { return bool(player); }
    bool operator==(const CapsuleHolder&) const = default;

    template <class V> void Visit(V& v) {
        v(player, place, vehicle);
        v.Check(place <= Place::Vehicle, "Capsule holder");
    }
};
