#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "rules/records/StorageId.h"

#include <string>
#include <vector>

class VaelWorld;

/// Something that the map, the compass or the globes in the stations can show.
struct MapMark {
    enum class Kind : uint8_t { Station, Vehicle, Crewmate, Waypoint } kind;
    /// A station's index in the world's list, or a waypoint's or player's id; 0 for vehicles.
    uint64_t id = 0;
    DVec3 place{0};
    Vec3 ahead{0};     ///< the direction in which a player or vehicle faces; 0 for other marks
    StorageId vehicle; ///< only for vehicles

    bool Same(const MapMark& other) const {
        return kind == other.kind && id == other.id && vehicle == other.vehicle;
    }
};

/// Lists all marks at their current places, sorted by kind, and waypoints by number. Leaves out vehicles that
/// are stored in garages, and those that somebody drives: a crewmate at the wheel has a mark of their own.
/// Cheap enough for every frame.
void ListMarks(const VaelWorld& world, std::vector<MapMark>& marks);

/// The name that players read; empty for waypoints, which have numbers instead.
std::string NameOf(const VaelWorld& world, const MapMark& mark);
