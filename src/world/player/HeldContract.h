#pragma once
#include "Game.h"
#include "rules/onboarding/SignedContract.h"

#include <optional>

/// The employment contract that the player of this machine has just answered, until the world that it is for
/// takes it. There is one at most: a new answer replaces it. Main thread only.
class HeldContract {
public:
    static constexpr int Crew = -1; ///< in place of a save slot: for the host's world that they join

    static void Hold(int slot, SignedContract contract);
    static bool HeldFor(int slot);
    /// None when it is for another world: then it stays held.
    static std::optional<SignedContract> Take(int slot);

    static void ResetState();
};
