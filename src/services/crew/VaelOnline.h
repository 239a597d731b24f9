#pragma once
#include "Game.h"
#include <cstdint>
#include <string>
#include <string_view>

class CrewLink;

/// This player's identity on the network, and the connection to the online service. If the game was given no
/// online service, players on the same home network still find each other: the host's game acts as the
/// service. Main thread only, except `NetId`.
class VaelOnline {
public:
    static uint64_t NetId(); ///< 0 while the player can't play with others; may be called from any thread
    static void SetNetId(uint64_t id);
    static bool Initialized() { return NetId() != 0; } ///< whether the player can play with others
    static std::string Status(); ///< how signing in is going, translated; empty once `Initialized`

    static constexpr size_t LongestName = 24; ///< in UTF-16 units
    /// The name that crewmates see. It is made up until the player chooses one.
    static std::string PersonaName();
    static void Rename(std::string_view name);

    /// Starts the network. Without this call, as in most tests, the game stays offline.
    static void GoOnline();
    static CrewLink* Link(); ///< null if the network wasn't started
    /// Whether players find each other only on the same home network, because the game was given no online
    /// service.
    static bool InHouse();
    /// Call this before the player founds a crew. If the game was given no online service, it becomes the
    /// service for its home network. False if all ports for that are taken.
    static bool ServeHouse();
    static void ResetState();
};
