#pragma once
#include "Game.h"
#include <cstdint>
#include <string>
#include <string_view>

class CrewLink;

/// Who the player at this machine is to the other players' machines, and their line to the online service.
/// Without a service in the settings, players in one house still find each other: the host's game is theirs.
/// Main thread only, but for `NetId`.
class VaelOnline {
public:
    static uint64_t NetId(); ///< 0 while the player isn't signed in; from any thread
    static void SetNetId(uint64_t id);
    static bool Initialized() { return NetId() != 0; } ///< the player is signed in
    static std::string Status();                       ///< of signing in, translated; may be empty

    static constexpr size_t LongestName = 24; ///< letters
    /// The name that crewmates see. A made-up one until they choose their own.
    static std::string PersonaName();
    static void Rename(std::string_view name);

    /// Starts the network; only the game does, so tests stay alone.
    static void GoOnline();
    static CrewLink* Link(); ///< none while offline
    /// Whether players find each other only within their house.
    static bool InHouse();
    /// Makes this machine its house's service, for the crew that it is about to found. False when too many
    /// games on this machine are one already.
    static bool ServeHouse();
    static void ResetState();
};
