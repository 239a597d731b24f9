#pragma once
#include "Game.h"
#include <array>
#include <set>
#include <string>
#include <string_view>
#include <vector>

/// What a player has achieved in all their worlds: numbers that count up, and the goals that were reached.
/// Kept as one text.
struct AchievementRecord {
    enum Counter { DustKg, Sections, Deposits, Launches, Earned, Spent, CounterCount };

    // Goals that are reached at once
    static constexpr std::string_view FirstSweep = "ACH_FIRST_SWEEP", FirstVehicle = "ACH_FIRST_VEHICLE",
                                      FirstBuild = "ACH_BUILD_FIRST", BeltRide = "ACH_CONVEYOR_TO_DEPOT",
                                      BeltLoop = "ACH_CONVEYOR_LOOP", Friend = "ACH_PLAY_WITH_A_FRIEND",
                                      BetterBrush = "ACH_UPGRADE_FIRST_BRUSH";
    /// The ids of all goals, in their order.
    static std::vector<std::string_view> All();

    std::array<double, CounterCount> counters{};
    std::set<std::string, std::less<>> unlocked; ///< also ids of newer versions, which are kept

    bool Unlock(std::string_view id); ///< false when it was already
    /// Unlocks all whose counter is high enough; true when there was a new one.
    bool UnlockCounted();
    /// Unlocks the goals for a clean share of the moon. Only sections that have or had dust count.
    bool UnlockCleaned(int completed, int sections);

    std::string Text() const;
    /// A text that isn't one gives an empty record; a spoiled number counts as 0.
    static AchievementRecord Parse(std::string_view text);
    /// A line for each counter and goal, for developers.
    std::string Report(std::string_view account) const;
};
