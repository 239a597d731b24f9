#pragma once
#include "world/crew/WorldCrew.h"

#include <string>

/// A game of chess as it stands on a crewmate's machine.
struct ChessTold {
    static constexpr CrewKind Kind{CrewMessage::ChessState, Way::Crew};
    static constexpr int LastMove = 1'000'000; ///< after it, the count starts again
    uint8_t station = 0;                       ///< its place in `world.stations`
    int32_t sequence = 0;                      ///< grows with each move and each new game
    std::string position;                      ///< in the Forsyth-Edwards notation
    int8_t from = -1, to = -1;                 ///< the last move; −1 for none
    bool answer = false;                       ///< it counts, whatever the numbers say

    template <class V> void Visit(V& v) {
        v(station, sequence, position, from, to, answer);
        auto square = [](int8_t at) { return at >= -1 && at < 64; };
        v.Check(square(from) && square(to) && sequence >= 0 && sequence <= LastMove && position.size() <= 100,
                "Chess");
    }
};

/// Somebody sits down at a game that others have begun.
struct ChessAsked {
    static constexpr CrewKind Kind{CrewMessage::ChessAsked, Way::Crew};
    uint8_t station = 0;
    template <class V> void Visit(V& v) { v(station); }
};
