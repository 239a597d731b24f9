#pragma once
#include "engine/core/Culture.h"
#include <cstdint>

namespace engine {

/// Saves keep moments as UTC in ticks of 100 ns since the start of year 1.
inline constexpr int64_t TicksPerSecond = 10'000'000;
int64_t UtcTicks(); ///< now, by the game's clock

/// A moment as the player's wall clock shows it.
struct LocalTime {
    int year, month, day, hour, minute;
    int dayNumber; ///< grows by one each midnight: tells today from yesterday
};
LocalTime ToLocalTime(int64_t ticks);

/// "5 Jan" in the invariant culture, else the day and month as the language writes them: "5 janvier".
std::string DayText(const LocalTime& time, const Culture& culture = InvariantCulture);
/// "09:05".
std::string ClockText(const LocalTime& time, const Culture& culture = InvariantCulture);

} // namespace engine
