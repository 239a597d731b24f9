#pragma once
#include "Game.h"
#include "services/crew/PlayerId.h"

#include <cstdint>
#include <string>

/// Whose world is being played, and under which ids it knows the players. The world's owner is "local" in it,
/// in every copy that their guests play; everybody else is "crew-" and their net id. Changed on the main
/// thread only; the ids may be asked for from any thread.
class VaelCrew {
public:
    static constexpr int32_t IdBlockSize = 10'000'000; ///< object ids that one peer may give out
    static constexpr int32_t IdBlocks = 199;

    static bool Joined(); ///< this player is a guest in another's world
    static void Join(std::string root, uint64_t host);
    static void Leave();
    static void ResetState() { Leave(); }

    static const std::string& WorldRoot(); ///< the folder of the host's world; main thread only
    static uint64_t HostId();              ///< 0 when not joined
    static uint64_t ShiftHost();           ///< the owner of the world that is played

    static ::PlayerId LocalPlayerId();
    static ::PlayerId PlayerId(uint64_t netId);
    static ::PlayerId NetPlayer(uint64_t netId); ///< of a guest
    static uint64_t NetIdOf(::PlayerId player);  ///< 0 for who is nobody's machine

    /// The first object id of the block that a peer should get, if it is free.
    static int32_t IdBlock(uint64_t netId) { return int32_t(netId % IdBlocks + 1) * IdBlockSize; }
    static int32_t AssignedIdBlock(); ///< the one the host gave to this guest; 0 for none
    static void SetAssignedIdBlock(int32_t first);
    static int32_t GuestIdBlock(); ///< from which this guest gives out ids
};
