#pragma once
#include "engine/core/Culture.h"
#include <cstdint>

namespace engine {

/// Saves keep moments as UTC in ticks of 100 ns since the start of year 1.
inline constexpr int64_t TicksPerSecond = 10'000'000;
int64_t UtcTicks(); ///< the present moment

/// A moment in the player's time zone.
struct LocalTime {
    int year, month, day, hour, minute;
    int dayNumber; ///< days since 1970, to tell today from yesterday
};
LocalTime ToLocalTime(int64_t ticks);

/// "5 Jan" in the invariant culture, else the day and month as the language writes them: "5 janvier".
std::string DayText(const LocalTime& time, const Culture& culture = InvariantCulture);
/// "09:05", or "09.05" in languages that write it so.
std::string ClockText(const LocalTime& time, const Culture& culture = InvariantCulture);

} // namespace engine
