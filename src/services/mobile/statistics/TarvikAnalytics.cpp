#include "services/mobile/statistics/TarvikAnalytics.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/maths/Random.h"
#include "engine/scene/Scenes.h"
#include "services/mobile/QX_RemoteConfigManager.h"
#include "services/mobile/TarvikServices.h"
#include "services/mobile/statistics/QX_AnalyticsManager.h"

#include <algorithm>
#include <deque>

namespace {

constexpr size_t MostWaiting = 256, SentAtOnce = 8;
constexpr size_t LongestKey = 40, LongestText = 100; ///< the first service's limits
constexpr double SummaryEvery = 60;                  // seconds

struct Told {
    std::string name;
    EventSink::Texts parameters;
};

struct State {
    bool allowed = false;
    std::deque<Told> waiting[2]; ///< one list for each `Sink`
    std::string run;             ///< a random name, made anew whenever the player consents
    std::string placement = "unknown", format = "unknown";
    bool viewCounted = false;
    int adsViewed = 0, minute = 0;
    double played = 0;
    double nextSummary = SummaryEvery; ///< real time
};
State& Now() {
    static State state;
    return state;
}

bool Allowed() { return Now().allowed && QX_RemoteConfigManager::GetBool("AnalyticsEnabled", true); }

void TrackAd(std::string_view name, std::string_view format, std::string_view network = {}) {
    EventSink::Texts parameters{{"placement", Now().placement}, {"format", std::string(format)}};
    if (!network.empty()) parameters["network"] = network;
    if (name == "ad_viewed") parameters["session_ads_viewed"] = std::to_string(Now().adsViewed);
    TarvikAnalytics::Track(name, std::move(parameters));
}

void TrackSummary(std::string_view name) {
    TarvikAnalytics::Track(name, {{"progress_minute", std::to_string(Now().minute)},
                                  {"ads_viewed", std::to_string(Now().adsViewed)}});
}

void Flush(EventSink& sink, std::deque<Told>& waiting, size_t longest) {
    for (size_t sent = 0; sent < SentAtOnce && !waiting.empty(); sent++) {
        Told told = std::move(waiting.front());
        waiting.pop_front();
        for (auto& [key, text] : told.parameters) {
            if (text.size() > longest) text.erase(0, text.size() - longest);
        }
        sink.Send(told.name, told.parameters);
    }
}

} // namespace

std::string TarvikAnalytics::Key(std::string_view name) {
    std::string key;
    for (char letter : name) {
        bool small = letter >= 'a' && letter <= 'z', digit = letter >= '0' && letter <= '9';
        bool capital = letter >= 'A' && letter <= 'Z';
        key += capital ? char(letter - 'A' + 'a') : small || digit ? letter : '_';
    }
    if (key.empty() || key[0] < 'a') key = "event_" + key;
    return key.substr(0, LongestKey);
}

void TarvikAnalytics::Track(std::string_view name, Texts parameters) {
    if (!Allowed()) return;
    parameters["scene"] = Scenes::Active();
    parameters["session"] = Now().run;
    parameters["gameplay_seconds"] = std::to_string(int(Now().played));
    Send(Sink::First, Key(name), parameters);
    Send(Sink::Second, Key(name), std::move(parameters));
}

void TarvikAnalytics::Send(Sink sink, std::string_view name, Texts parameters) {
    if (!Allowed()) return;
    auto& waiting = Now().waiting[size_t(sink)];
    if (waiting.size() >= MostWaiting) waiting.pop_front();
    waiting.push_back({std::string(name), std::move(parameters)});
}

void TarvikAnalytics::RequestAd(std::string_view placement, std::string_view format) {
    Now().placement = placement;
    Now().format = format;
    TrackAd("ad_request", format);
}
void TarvikAnalytics::Presenting(std::string_view format) {
    Now().format = format;
    Now().viewCounted = false;
}
void TarvikAnalytics::AdShown(std::string_view format, std::string_view network) {
    TarvikServices::NativeAdOpened();
    if (std::exchange(Now().viewCounted, true)) return;
    Now().adsViewed++;
    TrackAd("ad_viewed", format, network);
}
void TarvikAnalytics::AdClicked(std::string_view format, std::string_view network) {
    TrackAd("ad_clicked", format, network);
}
void TarvikAnalytics::AdFailed(std::string_view format) { TrackAd("ad_display_failed", format); }
void TarvikAnalytics::AdClosed() { TrackAd("ad_closed", Now().format); }
void TarvikAnalytics::RewardEarned(std::string_view placement) {
    Track("reward_earned", {{"placement", std::string(placement)}});
}

void TarvikAnalytics::Allow(bool given) {
    State& now = Now();
    if (std::exchange(now.allowed, given) == given) return;
    Vendors& vendors = *Vendors::Installed();
    for (auto* sink : {vendors.firstSink.get(), vendors.secondSink.get()}) {
        if (sink) sink->Allow(Allowed());
    }
    for (auto& waiting : now.waiting) waiting.clear();
    if (!given) return;
    now.run = Format("{:016x}{:016x}", random::Bits(), random::Bits());
    Track("game_session_start");
    EnterScene(Scenes::Active());
}

void TarvikAnalytics::EnterScene(std::string_view name) { Track("scene_" + std::string(name)); }

void TarvikAnalytics::Step(float played) {
    State& now = Now();
    now.played += played;
    if (!Allowed()) return;
    if (int minute = int(now.played / 60); minute > now.minute) {
        now.minute = minute;
        if (minute == 1 || minute == 3 || minute == 5 || minute % 10 == 0) TrackSummary("gameplay_milestone");
    }
    if (Time::Real() >= now.nextSummary) {
        now.nextSummary = Time::Real() + SummaryEvery;
        TrackSummary("session_progress");
    }
    QX_AnalyticsManager::Step();
    Vendors& vendors = *Vendors::Installed();
    if (vendors.firstSink) Flush(*vendors.firstSink, now.waiting[0], LongestText);
    if (vendors.secondSink) Flush(*vendors.secondSink, now.waiting[1], std::string::npos);
}

void TarvikAnalytics::ResetState() { Now() = {}; }
