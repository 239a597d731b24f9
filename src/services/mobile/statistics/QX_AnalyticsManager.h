#pragma once
#include "services/mobile/statistics/TarvikAnalytics.h"

/// Events that only the second statistics service gets, under its own names: adverts, what they earn, and how
/// many minutes the game has run. Main thread only.
class QX_AnalyticsManager {
public:
    static void TrackEvent(std::string_view name, EventSink::Texts parameters = {});
    static void TrackAdEvent(std::string_view kind);
    static void TrackAdRevenue(const std::string& platform, const std::string& format,
                               const std::string& unit, double revenue, const std::string& currency);
    /// Reports that a stage of something players work through was begun or completed.
    static void TrackProgression(std::string_view environment, std::string_view stage, bool completed,
                                 EventSink::Texts parameters = {});
    /// Reports a fact about this player that stays true from now on.
    static void SetUserAttribute(std::string_view key, std::string_view value);
    static void Step(); ///< counts the minutes since its first call
    static void ResetState();
};
