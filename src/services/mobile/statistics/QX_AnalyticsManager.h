#pragma once
#include "services/mobile/statistics/TarvikAnalytics.h"

/// What only the second of those who count hears, in its own words: adverts, what they earn, and how many
/// minutes the game has run. Main thread only.
class QX_AnalyticsManager {
public:
    static void TrackEvent(std::string_view name, EventSink::Texts parameters = {});
    static void TrackAdEvent(std::string_view kind);
    static void TrackAdRevenue(const std::string& platform, const std::string& format,
                               const std::string& unit, double revenue, const std::string& currency);
    /// A stage of something that players work through: begun, or completed.
    static void TrackProgression(std::string_view environment, std::string_view stage, bool completed,
                                 EventSink::Texts parameters = {});
    /// Something that holds for this player from now on.
    static void SetUserAttribute(std::string_view key, std::string_view value);
    static void Step(); ///< counts minutes, while counting is allowed
    static void ResetState();
};
