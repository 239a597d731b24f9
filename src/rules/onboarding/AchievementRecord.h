#pragma once
#include "Game.h"
#include <array>
#include <set>
#include <string>
#include <string_view>
#include <vector>

/// What a player has achieved in all their worlds: counters, and the goals that were reached. Stored as one
/// text.
struct AchievementRecord {
    enum Counter { DustKg, Sections, Deposits, Launches, Earned, Spent, CounterCount };

    // Goals without a counter, which are reached by doing something once
    static constexpr std::string_view FirstSweep = "ACH_FIRST_SWEEP", FirstVehicle = "ACH_FIRST_VEHICLE",
                                      FirstBuild = "ACH_BUILD_FIRST", BeltRide = "ACH_CONVEYOR_TO_DEPOT",
                                      BeltLoop = "ACH_CONVEYOR_LOOP", Friend = "ACH_PLAY_WITH_A_FRIEND",
                                      BetterBrush = "ACH_UPGRADE_FIRST_BRUSH";
    /// The ids of all goals.
    static std::vector<std::string_view> All();

    std::array<double, CounterCount> counters{};
    /// The ids of the goals that were reached, even of those that only a newer version of the game has.
    std::set<std::string, std::less<>> unlocked;

    bool Unlock(std::string_view id); ///< false if it was unlocked before
    /// Unlocks all goals whose counter is high enough. True if one of them is new.
    bool UnlockCounted();
    /// Unlocks the goals for cleaning a share of the moon. `sections` is the number of sections that have or
    /// had dust, `completed` how many of these are clean. True if one of the goals is new.
    bool UnlockCleaned(int completed, int sections);

    std::string Text() const;
    /// Returns an empty record if the text isn't one. A damaged number counts as 0.
    static AchievementRecord Parse(std::string_view text);
    /// A line for each counter and goal, for developers.
    std::string Report(std::string_view account) const;
};
