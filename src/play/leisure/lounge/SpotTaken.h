#pragma once
#include "world/crew/WorldCrew.h"

/// A crewmate has taken a place in a lounge, or left it.
struct SpotTaken {
    static constexpr CrewKind Kind{CrewMessage::LoungeSpot, Way::Crew};
    uint8_t station = 0; ///< its index in `world.stations`
    uint8_t spot = 0;
    bool taken = false;
    template <class V> void Visit(V& v) { v(station, spot, taken); }
};
