#pragma once
#include "world/crew/WorldCrew.h"

#include <string>

/// A game of chess as it stands on the sender's computer.
struct ChessTold {
    static constexpr CrewKind Kind{CrewMessage::ChessState, Way::Crew};
    static constexpr int LastMove = 1'000'000; ///< the largest `sequence`; the next one is 0
    uint8_t station = 0;                       ///< its index in `world.stations`
    int32_t sequence = 0;                      ///< grows with each move and each new game
    std::string position;                      ///< in the Forsyth-Edwards notation
    int8_t from = -1, to = -1;                 ///< the last move; −1 for none
    bool answer = false; ///< the receiver takes over the game even if its own `sequence` is higher

    template <class V> void Visit(V& v) {
        v(station, sequence, position, from, to, answer);
        auto square = [](int8_t at) { return at >= -1 && at < 64; };
        v.Check(square(from) && square(to) && sequence >= 0 && sequence <= LastMove && position.size() <= 100,
                "Chess");
    }
};

/// Asks the crewmates who sit at a table how their game stands.
struct ChessAsked {
    static constexpr CrewKind Kind{CrewMessage::ChessAsked, Way::Crew};
    uint8_t station = 0;
    template <class V> void Visit(V& v) { v(station); }
};
