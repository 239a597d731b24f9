#include "services/mobile/statistics/QX_AnalyticsManager.h"
#include "engine/core/Log.h"
#include "engine/core/Preferences.h"
#include "engine/core/Time.h"

#include <algorithm>

namespace {

constexpr const char* Lifetime = "Total_Playtime_Minutes";
// An event is recorded every minute. Another follows after each of these numbers of minutes, and whenever the
// total of all runs is a multiple of `LifetimeStep`.
constexpr int Milestones[] = {1, 2, 3, 5, 10, 15, 20, 30, 45, 60, 90, 120};
constexpr int LifetimeStep = 5;

struct State {
    int minutes = 0;
    double next = 0; ///< real time at which the next minute is counted; 0 before the first step
};
State& Now() {
    static State state;
    return state;
}

} // namespace

void QX_AnalyticsManager::TrackEvent(std::string_view name, EventSink::Texts parameters) {
    TarvikAnalytics::Send(TarvikAnalytics::Sink::Second, name, std::move(parameters));
}

void QX_AnalyticsManager::TrackAdEvent(std::string_view kind) { TrackEvent(Format("Watched_{}_Ad", kind)); }

void QX_AnalyticsManager::TrackAdRevenue(const std::string& platform, const std::string& format,
                                         const std::string& unit, double revenue,
                                         const std::string& currency) {
    TrackEvent("Ad_Revenue_Generated", {{"platform", platform},
                                        {"format", format},
                                        {"ad_unit", unit},
                                        {"revenue", Format("{:.6f}", revenue)},
                                        {"currency", currency}});
}

void QX_AnalyticsManager::TrackProgression(std::string_view environment, std::string_view stage,
                                           bool completed, EventSink::Texts parameters) {
    parameters["environment"] = environment;
    parameters["stage"] = stage;
    parameters["status"] = completed ? "Completed" : "Started";
    TrackEvent(Format("Progression_{}_{}", environment, stage), std::move(parameters));
}

void QX_AnalyticsManager::SetUserAttribute(std::string_view key, std::string_view value) {
    if (!key.empty()) TrackEvent("User_Attribute", {{std::string(key), std::string(value)}});
}

void QX_AnalyticsManager::Step() {
    State& now = Now();
    if (now.next == 0) now.next = Time::Real() + 60;
    if (Time::Real() < now.next) return;
    now.next += 60;
    now.minutes++;
    TrackEvent("Session_Playtime_Minutes", {{"minutes", std::to_string(now.minutes)}});
    if (std::ranges::count(Milestones, now.minutes))
        TrackEvent(Format("Playtime_Milestone_{}m", now.minutes));
    int total = Preferences::GetInt(Lifetime) + 1;
    Preferences::SetInt(Lifetime, total);
    Preferences::Save();
    if (total % LifetimeStep == 0)
        TrackEvent("Total_Lifetime_Playtime_Minutes", {{"total_minutes", std::to_string(total)}});
}

void QX_AnalyticsManager::ResetState() { Now() = {}; }
