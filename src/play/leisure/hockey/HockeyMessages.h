#pragma once
#include "rules/leisure/HockeyTable.h"
#include "world/crew/WorldCrew.h"

// What crewmates tell each other about an air-hockey table; a station is named by its place in
// `world.stations`.

/// Sent thirty times a second to those who can see it.
struct HockeyMallet {
    static constexpr CrewKind Kind{CrewMessage::HockeyMallet, Way::Crew, true};
    uint8_t station = 0, side = 0;
    Vec2 at{0};
    template <class V> void Visit(V& v) {
        v(station, side, at);
        v.Check(side < 2 && std::isfinite(at.x) && std::isfinite(at.y), "Hockey mallet");
    }
};

/// The same, by whoever runs the puck.
struct HockeyPuck {
    static constexpr CrewKind Kind{CrewMessage::HockeyPuck, Way::Crew, true};
    uint8_t station = 0;
    HockeyTable::Puck puck;
    template <class V> void Visit(V& v) { v(station, puck); }
};

/// A serve, a hand-over, a new game, or the answer to `HockeyAsked`.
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

/// Somebody comes to a table where a crewmate plays.
struct HockeyAsked {
    static constexpr CrewKind Kind{CrewMessage::HockeyAsked, Way::Crew};
    uint8_t station = 0;
    template <class V> void Visit(V& v) { v(station); }
};
