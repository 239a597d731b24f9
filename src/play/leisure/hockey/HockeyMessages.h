#pragma once
#include "rules/leisure/HockeyTable.h"
#include "world/crew/WorldCrew.h"

// Messages between crewmates about an air-hockey table. `station` is the index in `world.stations` of the
// station where it stands.

/// Where a mallet is. Sent up to thirty times per second to crewmates near the table.
struct HockeyMallet {
    static constexpr CrewKind Kind{CrewMessage::HockeyMallet, Way::Crew, true};
    uint8_t station = 0, side = 0;
    Vec2 at{0};
    template <class V> void Visit(V& v) {
        v(station, side, at);
        v.Check(side < 2 && std::isfinite(at.x) && std::isfinite(at.y), "Hockey mallet");
    }
};

/// Where the puck is. Sent as often as `HockeyMallet`, by the computer that simulates the puck or has just
/// handed it over.
struct HockeyPuck {
    static constexpr CrewKind Kind{CrewMessage::HockeyPuck, Way::Crew, true};
    uint8_t station = 0;
    HockeyTable::Puck puck;
    template <class V> void Visit(V& v) { v(station, puck); }
};

/// The state of the game. Sent after a serve, a hand-over of the puck or a new game, and to crewmates who ask
/// for it or have just connected.
struct HockeyServe {
    static constexpr CrewKind Kind{CrewMessage::HockeyServe, Way::Crew};
    uint8_t station = 0;
    HockeyTable::Puck puck;
    HockeyTable::Score goals;
    template <class V> void Visit(V& v) { v(station, puck, goals); }
};

struct HockeyGoal {
    static constexpr CrewKind Kind{CrewMessage::HockeyGoal, Way::Crew};
    uint8_t station = 0, scorer = 0;
    HockeyTable::Score goals; ///< including the latest one
    template <class V> void Visit(V& v) {
        v(station, scorer, goals);
        v.Check(scorer < 2, "Hockey goal");
    }
};

/// Sent by a player who joins a crewmate at a table, to ask for the state of the game.
struct HockeyAsked {
    static constexpr CrewKind Kind{CrewMessage::HockeyAsked, Way::Crew};
    uint8_t station = 0;
    template <class V> void Visit(V& v) { v(station); }
};
