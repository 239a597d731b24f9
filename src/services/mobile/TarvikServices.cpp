#include "services/mobile/TarvikServices.h"
#include "engine/audio/AudioMixer.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/platform/Platform.h"
#include "engine/tasks/Task.h"
#include "services/crew/VaelLobby.h"
#include "services/mobile/CloneRuntimeConfig.h"
#include "services/mobile/QX_RemoteConfigManager.h"
#include "services/mobile/Vendors.h"
#include "services/mobile/ads/QX_AdsManager.h"
#include "services/mobile/statistics/QX_AnalyticsManager.h"
#include "services/mobile/statistics/TarvikAnalytics.h"

#include <algorithm>
#include <cmath>
#include <memory>

namespace {

// If an advert hasn't appeared within `AppearsWithin` seconds, the game goes on. The one that greets players
// comes at least `BeforeGreeting` seconds after another.
constexpr double AppearsWithin = 10, BeforeGreeting = 5;

struct State {
    bool fullscreen = false, seen = false;
    bool soundPaused = false;        ///< whether the sound was paused before the advert
    float scale = 1;                 ///< speed of game time before the advert
    double began = 0, ended = -1000; ///< when the last advert began and ended, in real time
    Event<bool> changed;
};
State& Now() {
    static State state;
    return state;
}

void End() {
    State& now = Now();
    if (!std::exchange(now.fullscreen, false)) return;
    now.ended = Time::Real();
    Time::SetScale(now.scale);
    AudioMixer::SetPaused(now.soundPaused);
    now.changed(false);
    TarvikAnalytics::AdClosed();
}

/// Pauses the world, unless it is shared with a crew. It goes on if the first guest joins during the advert.
void HoldWorld() { Time::SetScale(VaelLobby::Members().size() > 1 ? Now().scale : 0); }

bool TooSoon() {
    const State& now = Now();
    return now.fullscreen || Time::Real() < now.ended + TarvikServices::AdCooldown();
}

} // namespace

bool TarvikServices::Fullscreen() { return Now().fullscreen; }
Event<bool>& TarvikServices::FullscreenChanged() { return Now().changed; }

void TarvikServices::BeginFullscreen() {
    State& now = Now();
    if (std::exchange(now.fullscreen, true)) return;
    now.seen = false;
    now.began = Time::Real();
    now.scale = Time::Scale();
    now.soundPaused = AudioMixer::Paused();
    HoldWorld();
    AudioMixer::SetPaused(true);
    now.changed(true);
}

void TarvikServices::NativeAdOpened() { Now().seen = Now().fullscreen; }
void TarvikServices::EndFullscreen() { RunInNextFrame(End); }

void TarvikServices::Watch() {
    const State& now = Now();
    if (!now.fullscreen) return;
    HoldWorld();
    if (now.seen || !Application::Focused() || Time::Real() < now.began + AppearsWithin) return;
    LogWarning("An advert never appeared; the game goes on.");
    End();
}

int TarvikServices::AdCooldown() {
    return std::max(QX_RemoteConfigManager::GetInt("AdCooldownSeconds", 20), 0);
}

bool TarvikServices::IsInterstitialReady() { return !TooSoon() && QX_AdsManager::IsInterstitialReady(); }

void TarvikServices::Interstitial(std::string_view placement) {
    if (TooSoon() || !QX_RemoteConfigManager::IsAdEnabled(placement, false)) return;
    TarvikAnalytics::RequestAd(placement, "interstitial");
    QX_AdsManager::ShowInterstitial();
}

void TarvikServices::ShowAppOpenAd(std::string_view placement) {
    const State& now = Now();
    if (now.fullscreen || Time::Real() < now.ended + BeforeGreeting ||
        !QX_RemoteConfigManager::IsAdEnabled("AppOpen_Ad_Active", false))
        return;
    TarvikAnalytics::RequestAd(placement, "app_open");
    QX_AdsManager::ShowAppOpenAd();
}

void TarvikServices::AdRevenue(std::string_view network, std::string_view format, std::string_view unit,
                               double value, std::string_view currency) {
    if (!std::isfinite(value) || value < 0) return;
    std::string from(network), kind(format), place(unit), sum = Format("{}", value),
                                                          money(currency.empty() ? "USD" : currency);
    QX_AnalyticsManager::TrackAdRevenue(from, kind, place, value, money);
    TarvikAnalytics::Track(
        "ad_revenue",
        {{"network", from}, {"format", kind}, {"unit", place}, {"value", sum}, {"currency", money}});
    TarvikAnalytics::Send(TarvikAnalytics::Sink::First, "ad_impression",
                          {{"ad_platform", from},
                           {"ad_format", kind},
                           {"ad_unit_name", place},
                           {"value", sum},
                           {"currency", money}});
}

void TarvikServices::OpenPrivacyPolicy() {
    const CloneRuntimeData* variant = CloneRuntimeConfig::Active();
    std::string address =
        QX_RemoteConfigManager::GetString("PrivacyPolicyUrl", variant ? variant->privacyPolicyUrl : "");
    if (address.starts_with("https://")) Platform::OpenAddress(address);
}

std::function<void()> TarvikServices::Once(std::function<void()> action) {
    if (!action) return nullptr;
    return [left = std::make_shared<std::function<void()>>(std::move(action))] {
        if (auto now = std::exchange(*left, nullptr)) now();
    };
}

void TarvikServices::ResetState() {
    QX_AdsManager::ResetState();
    TarvikAnalytics::ResetState();
    QX_AnalyticsManager::ResetState();
    Vendors::Install(nullptr);
    Now() = {};
}
