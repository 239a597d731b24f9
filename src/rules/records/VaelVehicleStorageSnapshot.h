#pragma once
#include "Game.h"
#include "rules/records/StorageId.h"

#include <cmath>

/// A place that holds dust, such as a vehicle's hopper, a robot's bin or a player's share in a machine.
struct VaelVehicleStorageSnapshot {
    StorageId id;
    double kilograms = 0, capacity = 0;

    template <class V> void Visit(V& v) {
        v(id, kilograms, capacity);
        v.Check(id && kilograms >= 0 && kilograms <= capacity && capacity > 0 && std::isfinite(capacity),
                "Vehicle storage record");
    }
};
