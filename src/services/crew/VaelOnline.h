#pragma once
#include "Game.h"
#include <cstdint>
#include <string>

/// Who the player at this machine is to the other players' machines.
class VaelOnline {
public:
    static uint64_t NetId(); ///< 0 while he isn't signed in; from any thread
    static void SetNetId(uint64_t id);
    static bool Initialized() { return NetId() != 0; } ///< he is signed in
    static std::string Status();                       ///< of signing in, translated; may be empty
    static void ResetState() { SetNetId(0); }
};
