#include "services/mobile/ads/QX_AdsManager.h"
#include "engine/core/Culture.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/tasks/Routine.h"
#include "services/mobile/CloneRuntimeConfig.h"
#include "services/mobile/QX_RemoteConfigManager.h"
#include "services/mobile/TarvikServices.h"
#include "services/mobile/ads/AdSlot.h"
#include "services/mobile/statistics/QX_AnalyticsManager.h"
#include "services/mobile/statistics/TarvikAnalytics.h"
#include "services/session/VaelBuildInfo.h"
#include "services/text/VaelLoc.h"

#include <algorithm>
#include <array>

namespace {

using Settings = QX_RemoteConfigManager;

// Seconds after a failure until consent is asked for, a network started or a banner loaded again; and seconds
// within which a requested `AppOpen` advert may appear.
constexpr double AsksAgain = 30, StartsAgain = 30, BannerAgain = 15, AppOpenWithin = 7;
constexpr int MostTries = 6;
constexpr size_t Places = 4;

struct FormatNames {
    const char *name, *counted; ///< in events for both statistics services, and for the second one alone
};
constexpr FormatNames Names[] = {{"interstitial", "Interstitial"},
                                 {"rewarded", "Rewarded"},
                                 {"rewarded_interstitial", "Rewarded"},
                                 {"app_open", "AppOpen"}};

struct Network {
    AdNetwork* vendor;
    const char *label, *prefix;                           ///< names in statistics
    const char *used, *interstitials, *rewarded, *banner; ///< settings that switch off all or some adverts
    std::string key;
    std::vector<AdSlot> slots; ///< in the order of `AdFormat`
    std::array<std::string, Places> bannerUnits;

    bool starting = false, started = false;
    int starts = 0;
    double nextStart = 0; ///< real time
    std::array<bool, Places> shown{};
    std::array<double, Places> bannerNext{}; ///< when to try again after a failure; game time

    bool Used() const { return Settings::GetBool(used, true); }
    AdSlot* Slot(AdFormat format) { return size_t(format) < slots.size() ? &slots[size_t(format)] : nullptr; }
    /// Whether this network may show adverts of a format at all.
    bool Offers(AdFormat format) {
        bool on = format == AdFormat::AppOpen        ? Settings::IsAdEnabled("AppOpen_Ad_Active", false)
                  : format == AdFormat::Interstitial ? Settings::GetBool(interstitials, true)
                                                     : Settings::GetBool(rewarded, true);
        return started && Used() && Slot(format) && on;
    }
};

struct State {
    std::vector<std::shared_ptr<Network>> networks; ///< the first one, then the second
    bool consent = false;                           ///< the consent that the networks were last given
    Routine asking;
    double appOpenUntil = 0; ///< game time until which the requested advert may appear; 0 without a request
    bool bannerRequested = false, rectangleRequested = false;
};
State& Now() {
    static State state;
    return state;
}

bool TestAds() { return !VaelBuildInfo::Production() || Settings::GetBool("UseTestAds", false); }

// ---- the networks

void MakeNetworks(Vendors& vendors) {
    static const CloneRuntimeData none;
    const CloneRuntimeData& own = CloneRuntimeConfig::Active() ? *CloneRuntimeConfig::Active() : none;
    auto either = [](const std::string& unit, const std::string& other) {
        return unit.empty() ? other : unit;
    };
    Network first{.vendor = vendors.firstNetwork.get(),
                  .label = "primary_net",
                  .prefix = "",
                  .used = "UsePrimaryNetwork",
                  .interstitials = "InterstitialPrimaryEnabled",
                  .rewarded = "RewardedPrimaryEnabled",
                  .banner = "BannerPrimaryEnabled",
                  .slots = {{AdFormat::Interstitial, own.primaryInterstitial, false},
                            {AdFormat::Rewarded, own.primaryRewarded, false},
                            {AdFormat::RewardedInterstitial, own.primaryRewardedInterstitial, false},
                            {AdFormat::AppOpen, own.primaryAppOpen, false}},
                  .bannerUnits = {own.primaryBanner, own.primaryBanner,
                                  either(own.primaryBanner2, own.primaryBanner), own.primaryMrec}};
    Network second{
        .vendor = vendors.secondNetwork.get(),
        .label = "second_net",
        .prefix = "second_net_",
        .used = "UseSecondNetwork",
        .interstitials = "InterstitialSecondEnabled",
        .rewarded = "RewardedSecondEnabled",
        .banner = "BannerSecondEnabled",
        .key = own.secondAppKey,
        .slots = {{AdFormat::Interstitial, own.secondInterstitial, true},
                  {AdFormat::Rewarded, own.secondRewarded, true}},
        .bannerUnits = {own.secondBanner, own.secondBanner, either(own.secondBanner2, own.secondBanner), {}}};
    for (Network* network : {&first, &second}) {
        if (network->vendor) Now().networks.push_back(std::make_shared<Network>(std::move(*network)));
    }
}

void Start(const std::shared_ptr<Network>& network) {
    network->starting = true;
    network->starts++;
    auto answer = [about = std::weak_ptr(network)](const std::string& error) {
        auto network = about.lock();
        if (!network) return;
        network->starting = false;
        network->started = error.empty();
        network->nextStart = Time::Real() + StartsAgain;
        if (!network->started) LogWarning("An advert network didn't start: {}", error);
    };
    try {
        network->vendor->Start(network->key, TestAds(), OnGameThread(answer));
    } catch (const std::exception& error) {
        answer(error.what());
    }
}

void StepNetwork(const std::shared_ptr<Network>& network) {
    if (!network->started) {
        bool may = !network->starting && network->starts < MostTries && Time::Real() >= network->nextStart;
        if (may && network->Used()) Start(network);
        return;
    }
    for (size_t format = 0; format < network->slots.size(); format++) {
        if (network->Offers(AdFormat(format))) network->slots[format].Step(*network->vendor);
    }
}

/// The networks, in the order in which they are tried.
std::vector<std::shared_ptr<Network>> InOrder() {
    auto networks = Now().networks;
    if (!TestAds() && ToUpper(Settings::GetString("AdPriority", "")) == "SECONDARY")
        std::ranges::reverse(networks);
    return networks;
}

std::shared_ptr<Network> WhoHas(AdFormat format) {
    if (!QX_AdsManager::ConsentReady()) return nullptr;
    for (auto& network : InOrder()) {
        if (network->Offers(format) && network->Slot(format)->Ready()) return network;
    }
    return nullptr;
}

void Hurry(AdFormat format) {
    for (auto& network : Now().networks) {
        if (AdSlot* slot = network->Slot(format)) slot->Hurry();
    }
}

// ---- adverts that fill the window

void Show(Network& network, AdFormat format, std::function<void()> reward = nullptr) {
    AdSlot& slot = *network.Slot(format);
    const auto& [name, counted] = Names[size_t(format)];
    slot.Clear();
    TarvikServices::BeginFullscreen();
    TarvikAnalytics::Presenting(network.prefix + std::string(name));
    if (!reward) QX_AnalyticsManager::TrackAdEvent(counted);
    auto rewarded = TarvikServices::Once([reward, counted = counted] {
        if (!reward) return;
        reward();
        QX_AnalyticsManager::TrackAdEvent(counted);
    });
    std::string_view label = network.label, kind = name;
    network.vendor->Show(
        format, {.opened = OnGameThread([=] { TarvikAnalytics::AdShown(kind, label); }),
                 .clicked = OnGameThread([=] { TarvikAnalytics::AdClicked(kind, label); }),
                 .rewarded = OnGameThread(rewarded),
                 .closed = TarvikServices::EndFullscreen,
                 .failed = OnGameThread([=](const std::string& error) {
                     LogWarning("An advert can't be shown: {}", error);
                     TarvikAnalytics::AdFailed(kind);
                     TarvikServices::EndFullscreen();
                 }),
                 .paid = OnGameThread([=, unit = slot.Unit()](double value, const std::string& currency) {
                     TarvikServices::AdRevenue(label, kind, unit, value, currency);
                 })});
}

void StepAppOpen() {
    State& now = Now();
    if (now.appOpenUntil == 0) return;
    if (Time::Now() > now.appOpenUntil || TarvikServices::Fullscreen())
        return QX_AdsManager::CancelDeferredAppOpen();
    auto network = WhoHas(AdFormat::AppOpen);
    if (!network) return;
    now.appOpenUntil = 0;
    Show(*network, AdFormat::AppOpen);
}

// ---- banners

/// The network for a place: the one that already fills it, or the first that can.
Network* BannerFrom(BannerPlace place, const std::vector<std::shared_ptr<Network>>& networks) {
    Network* first = nullptr;
    for (auto& network : networks) {
        if (place == BannerPlace::Rectangle && network->vendor != Vendors::Installed()->firstNetwork.get())
            continue;
        bool may = network->started && network->Used() && Settings::GetBool(network->banner, true);
        if (!may || Time::Now() < network->bannerNext[size_t(place)]) continue;
        if (network->shown[size_t(place)]) return network.get();
        if (!first) first = network.get();
    }
    return first;
}

void SetBanner(const std::shared_ptr<Network>& network, size_t place, bool shown) {
    if (std::exchange(network->shown[place], shown) == shown) return;
    if (!shown) return network->vendor->HideBanner(BannerPlace(place));
    const std::string& unit = network->bannerUnits[place];
    auto failed = [about = std::weak_ptr(network), place](const std::string& error) {
        LogInfo("No banner could be loaded: {}", error);
        if (auto network = about.lock()) network->bannerNext[place] = Time::Now() + BannerAgain;
    };
    const char* format = BannerPlace(place) == BannerPlace::Rectangle ? "mrec" : "banner";
    auto paid = [label = network->label, format, unit](double value, const std::string& currency) {
        TarvikServices::AdRevenue(label, format, unit, value, currency);
    };
    network->vendor->ShowBanner(BannerPlace(place), unit,
                                {.failed = OnGameThread(failed), .paid = OnGameThread(paid)});
}

void StepBanners(bool mayShow) {
    State& now = Now();
    int count = std::clamp(Settings::GetInt("BannerCount", 1), 0, 2);
    bool left = Settings::IsAdEnabled("BannerLeft_Active", false),
         right = Settings::IsAdEnabled("BannerRight_Active", false);
    now.bannerRequested = now.consent && mayShow && count > 0 && (left || right);

    std::array<Network*, Places> from{};
    if (now.bannerRequested) {
        bool mixed = count == 2 && Settings::GetBool("BannerMixedMode", false);
        auto networks = mixed ? now.networks : InOrder();
        auto fill = [&](BannerPlace place) { from[size_t(place)] = BannerFrom(place, networks); };
        if (count == 1) fill(BannerPlace::Centre);
        if (count == 2 && left) fill(BannerPlace::Left);
        if (mixed) std::ranges::reverse(networks);
        if (count == 2 && right) fill(BannerPlace::Right);
    }
    if (now.consent && now.rectangleRequested && Settings::IsAdEnabled("MREC_Active", false))
        from[size_t(BannerPlace::Rectangle)] = BannerFrom(BannerPlace::Rectangle, now.networks);
    for (size_t place = 0; place < Places; place++) {
        for (auto& network : now.networks) SetBanner(network, place, from[place] == network.get());
    }
}

// ---- consent

Task<std::string> Ask(void (ConsentForm::*question)(Answered)) {
    Promise<std::string> answer;
    try {
        (Vendors::Installed()->consent.get()->*question)(
            [answer](const std::string& error) mutable { answer.Complete(error); });
    } catch (const std::exception& error) {
        answer.Complete(std::string(error.what()));
    }
    return answer.GetTask();
}

Routine AskForConsent() {
    for (int tries = 0; tries < MostTries; tries++) {
        std::string error = co_await Ask(&ConsentForm::Update);
        if (error.empty()) error = co_await Ask(&ConsentForm::ShowIfRequired);
        if (error.empty()) co_return;
        LogWarning("Players can't be asked for consent, so there are no adverts: {}", error);
        co_await UnscaledSeconds{AsksAgain};
    }
}

void FollowConsent() {
    State& now = Now();
    bool given = QX_AdsManager::ConsentReady();
    if (std::exchange(now.consent, given) == given) return;
    for (auto& network : now.networks) {
        network->vendor->SetConsent(given);
        for (AdSlot& slot : network->slots) slot.Clear();
    }
    TarvikAnalytics::Allow(given);
}

} // namespace

void QX_AdsManager::Step(bool bannersMayShow) {
    State& now = Now();
    Vendors* vendors = Vendors::Installed();
    if (!vendors || !Settings::DataLoaded()) return;
    if (!now.asking) {
        MakeNetworks(*vendors);
        now.asking = AskForConsent();
    }
    now.asking.Step();
    FollowConsent();
    StepBanners(bannersMayShow);
    if (!now.consent || TarvikServices::Fullscreen()) return;
    for (auto& network : now.networks) StepNetwork(network);
    StepAppOpen();
}

bool QX_AdsManager::ConsentReady() {
    Vendors* vendors = Vendors::Installed();
    return vendors && vendors->consent->Given();
}
bool QX_AdsManager::ConsentFlowComplete() { return Now().asking && Now().asking.Done(); }
bool QX_AdsManager::IsPrivacyOptionsRequired() {
    Vendors* vendors = Vendors::Installed();
    return vendors && vendors->consent->OptionsRequired();
}
void QX_AdsManager::ShowPrivacyOptionsForm() {
    if (!Vendors::Installed()) return;
    Vendors::Installed()->consent->ShowOptions([](const std::string& error) {
        if (!error.empty()) LogWarning("The privacy options can't be shown: {}", error);
    });
}

bool QX_AdsManager::IsInterstitialReady() { return WhoHas(AdFormat::Interstitial) != nullptr; }
void QX_AdsManager::RequestInterstitialLoad() { Hurry(AdFormat::Interstitial); }

void QX_AdsManager::ShowInterstitial() {
    if (auto network = WhoHas(AdFormat::Interstitial))
        Show(*network, AdFormat::Interstitial);
    else
        Hurry(AdFormat::Interstitial);
}

std::string_view QX_AdsManager::ShowRewarded(std::string_view placement, std::function<void()> reward) {
    if (!Settings::IsAdEnabled(placement, true)) return VaelLoc::N("Ads are currently disabled.");
    for (AdFormat format : {AdFormat::Rewarded, AdFormat::RewardedInterstitial}) {
        auto network = WhoHas(format);
        if (!network) continue;
        Show(*network, format, [reward, placement = std::string(placement)] {
            reward();
            TarvikAnalytics::RewardEarned(placement);
        });
        return {};
    }
    Hurry(AdFormat::Rewarded);
    return VaelLoc::N("Ad is not ready yet. Please try again later!");
}

void QX_AdsManager::ShowAppOpenAd() {
    Hurry(AdFormat::AppOpen);
    Now().appOpenUntil = Time::Now() + AppOpenWithin;
    StepAppOpen();
}
void QX_AdsManager::CancelDeferredAppOpen() { Now().appOpenUntil = 0; }
bool QX_AdsManager::BannerRequested() { return Now().bannerRequested; }
void QX_AdsManager::ShowMREC() { Now().rectangleRequested = true; }
void QX_AdsManager::HideMREC() { Now().rectangleRequested = false; }

void QX_AdsManager::ResetState() { Now() = {}; }
