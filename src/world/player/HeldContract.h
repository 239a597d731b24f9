#pragma once
#include "Game.h"
#include "rules/onboarding/SignedContract.h"

#include <optional>

/// Holds the employment contract that this computer's player has just answered, until the world that it is
/// for starts and takes it, or joining its crew fails. There is at most one: a new answer replaces it. Main
/// thread only.
class HeldContract {
public:
    static constexpr int Crew = -1; ///< stands for the crew that the player joins, in place of a save slot

    static void Hold(int slot, SignedContract contract);
    static bool HeldFor(int slot);
    /// Returns the contract and no longer holds it; none if it is for another slot.
    static std::optional<SignedContract> Take(int slot);

    static void ResetState();
};
