#pragma once
#include "Game.h"
#include <cstdint>
#include <string>
#include <string_view>

class CrewLink;

/// This player's identity on the network, and the connection to the online service. Without a service in the
/// settings, players in the same home still find each other: the host's game acts as the service. Main thread
/// only, except `NetId`.
class VaelOnline {
public:
    static uint64_t NetId(); ///< 0 while the player isn't signed in; may be called from any thread
    static void SetNetId(uint64_t id);
    static bool Initialized() { return NetId() != 0; } ///< the player is signed in
    static std::string Status();                       ///< how signing in is going, translated; may be empty

    static constexpr size_t LongestName = 24; ///< letters
    /// The name that crewmates see. It is made up until the player chooses one.
    static std::string PersonaName();
    static void Rename(std::string_view name);

    /// Starts the network. Only the game calls this, so tests stay offline.
    static void GoOnline();
    static CrewLink* Link(); ///< none while offline
    /// Whether players only find each other within the same home.
    static bool InHouse();
    /// Makes this machine the service for its home, for the crew that the player is about to found. False
    /// when too many games on this machine already are one.
    static bool ServeHouse();
    static void ResetState();
};
