#include "engine/core/Date.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"

#include <ctime>
#include <memory>
#include <unicode/dtptngen.h>
#include <unicode/smpdtfmt.h>

namespace engine {
namespace {
constexpr int64_t SecondsTo1970 = 62'135'596'800; // from the start of year 1
}

int64_t UtcTicks() { return SecondsTo1970 * TicksPerSecond + int64_t(Time::UtcSeconds() * TicksPerSecond); }

LocalTime ToLocalTime(int64_t ticks) {
    time_t seconds = ticks / TicksPerSecond - SecondsTo1970;
    tm parts = {};
    localtime_r(&seconds, &parts);
    tm midnight = {.tm_mday = parts.tm_mday, .tm_mon = parts.tm_mon, .tm_year = parts.tm_year};
    return {parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday,
            parts.tm_hour,        parts.tm_min,     int(timegm(&midnight) / 86400)};
}

std::string DayText(const LocalTime& time, const Culture& culture) {
    bool invariant = *culture.name == 0;
    icu::Locale locale(invariant ? "en" : culture.name);
    UErrorCode error = U_ZERO_ERROR;
    icu::UnicodeString pattern = "d MMM";
    if (!invariant) {
        std::unique_ptr<icu::DateTimePatternGenerator> patterns(
            icu::DateTimePatternGenerator::createInstance(locale, error));
        if (U_SUCCESS(error)) pattern = patterns->getBestPattern("MMMMd", error);
    }
    icu::SimpleDateFormat format(pattern, locale, error);
    if (U_FAILURE(error)) return Format("{}.{}.", time.day, time.month);
    format.setTimeZone(*icu::TimeZone::getGMT());
    icu::UnicodeString text;
    std::string result;
    return format.format(time.dayNumber * 86'400'000.0, text).toUTF8String(result);
}

std::string ClockText(const LocalTime& time, const Culture& culture) {
    return Format("{:02}{}{:02}", time.hour, culture.timeSeparator, time.minute);
}

} // namespace engine
