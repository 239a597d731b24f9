#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "rules/records/StorageId.h"

#include <string>
#include <vector>

class VaelWorld;

/// Something that the compass and the map point at.
struct MapMark {
    enum class Kind : uint8_t { Station, Vehicle, Crewmate, Waypoint } kind;
    uint64_t id = 0; ///< among its kind: a station's place in the world's list, a waypoint's or player's id
    DVec3 place{0};
    Vec3 ahead{0};     ///< which way players and vehicles look
    StorageId vehicle; ///< of vehicles

    bool Same(const MapMark& other) const {
        return kind == other.kind && id == other.id && vehicle == other.vehicle;
    }
};

/// Lists all marks, where they are now, by kind; waypoints by number. A vehicle that somebody drives has
/// none, because its driver has one. Cheap enough for every frame.
void ListMarks(const VaelWorld& world, std::vector<MapMark>& marks);

/// The name that players read; empty for waypoints, which have numbers instead.
std::string NameOf(const VaelWorld& world, const MapMark& mark);
