#pragma once
#include "Game.h"
#include "services/crew/PlayerId.h"

#include <cstdint>
#include <string>

/// Whose world is being played, and the ids of its players. The world's owner is "local", also in the copies
/// that guests play; everybody else is "crew-" and their net id. Changed on the main thread only, but any
/// thread may read the ids.
class VaelCrew {
public:
    static constexpr int32_t IdBlockSize = 10'000'000; ///< object ids that one player's computer may give out
    static constexpr int32_t IdBlocks = 199;

    static bool Joined(); ///< this player is a guest in somebody else's world
    static void Join(std::string root, uint64_t host);
    static void Leave();
    static void ResetState() { Leave(); }

    static const std::string& WorldRoot(); ///< a name for the joined world, from `Join`; main thread only
    static uint64_t HostId();              ///< 0 if not joined
    static uint64_t ShiftHost();           ///< the owner of the world being played

    static ::PlayerId LocalPlayerId();
    static ::PlayerId PlayerId(uint64_t netId);
    static ::PlayerId NetPlayer(uint64_t netId); ///< the id of a guest with this net id
    static uint64_t NetIdOf(::PlayerId player);  ///< 0 for ids that stand for no player, such as `Team()`

    /// The first object id of the block that a guest should get, if that block is free.
    static int32_t IdBlock(uint64_t netId) { return int32_t(netId % IdBlocks + 1) * IdBlockSize; }
    /// The first id of the block that the host gave this guest; 0 for none.
    static int32_t AssignedIdBlock();
    static void SetAssignedIdBlock(int32_t first);
    static int32_t GuestIdBlock(); ///< the first id of the block that this guest uses
};
