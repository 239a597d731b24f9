#include "services/mobile/ads/QX_AdsManager.h"
#include "engine/core/Application.h"
#include "engine/core/Preferences.h"
#include "engine/core/Time.h"
#include "engine/tasks/Task.h"
#include "services/mobile/QX_RemoteConfigManager.h"
#include "services/mobile/TarvikServices.h"
#include "services/mobile/Vendors.h"
#include "services/mobile/statistics/TarvikAnalytics.h"

#include <gtest/gtest.h>

#include <set>

using namespace engine;

namespace {

struct Network final : AdNetwork {
    bool consent = false, started = false, fails = false;
    int loads = 0;
    std::set<AdFormat> shown;
    std::set<BannerPlace> banners;
    AdEvents last, banner;

    void SetConsent(bool given) override { consent = given; }
    void Start(std::string_view, bool, Answered done) override {
        started = true;
        done("");
    }
    void Load(AdFormat, std::string_view, Answered done) override {
        EXPECT_TRUE(consent);
        loads++;
        done(fails ? "no advert" : "");
    }
    void Show(AdFormat format, AdEvents events) override {
        shown.insert(format);
        last = std::move(events);
    }
    void ShowBanner(BannerPlace place, std::string_view, AdEvents events) override {
        banners.insert(place);
        banner = std::move(events);
    }
    void HideBanner(BannerPlace place) override { banners.erase(place); }
};

struct Consent final : ConsentForm {
    bool given = false, works = true;
    int asked = 0;
    Answered waiting; ///< called when the player has answered the form

    void Update(Answered done) override {
        asked++;
        done(works ? "" : "no line");
    }
    bool Given() const override { return given; }
    void ShowIfRequired(Answered done) override { waiting = std::move(done); }
    bool OptionsRequired() const override { return true; }
    void ShowOptions(Answered done) override { waiting = std::move(done); }
    void Answer(bool yes) {
        given = yes;
        waiting("");
    }
};

struct Sink final : EventSink {
    std::vector<std::string> heard;
    Texts last;
    void Allow(bool) override {}
    void Send(std::string_view name, const Texts& parameters) override {
        heard.emplace_back(name);
        last = parameters;
    }
};

/// The mobile edition, with simulated vendors of adverts and statistics that the tests control.
struct AdvertTest : testing::Test {
    AdvertTest() {
        Application::Facts().edition = Edition::Mobile;
        Time::UseTestClock();
        auto vendors = std::make_unique<Vendors>();
        vendors->consent.reset(consent = new Consent);
        vendors->firstNetwork.reset(first = new Network);
        vendors->secondNetwork.reset(second = new Network);
        vendors->firstSink.reset(sink = new Sink);
        Vendors::Install(std::move(vendors));
    }
    ~AdvertTest() override {
        Play(1);
        TarvikServices::ResetState();
        QX_RemoteConfigManager::ResetState();
        Preferences::ResetState();
        Time::Reset();
        Application::Facts().edition = Edition::Desktop;
    }
    void Begin(QX_RemoteConfigManager::Values settings = {}) {
        QX_RemoteConfigManager::Take(std::move(settings));
        Play(2);
    }
    static void Play(double seconds) {
        for (; seconds > 0; seconds -= 0.25) {
            Time::BeginFrame(0.25);
            RunCallsOfThisFrame();
            QX_AdsManager::Step(true);
            TarvikAnalytics::Step(0.25f);
        }
    }
    void ExpectNothing(const char* when) {
        EXPECT_FALSE(QX_AdsManager::IsInterstitialReady()) << when;
        EXPECT_FALSE(QX_AdsManager::BannerRequested()) << when;
        EXPECT_TRUE(first->banners.empty()) << when;
        QX_AdsManager::ShowInterstitial();
        EXPECT_FALSE(QX_AdsManager::ShowRewarded("Rewarded_Coins", [] {}).empty()) << when;
        EXPECT_FALSE(TarvikServices::Fullscreen()) << when;
    }

    Consent* consent;
    Network *first, *second;
    Sink* sink;
};

} // namespace

TEST_F(AdvertTest, OnlyAYesIsConsent) {
    Begin();
    ExpectNothing("the form is open");
    EXPECT_FALSE(QX_AdsManager::ConsentFlowComplete());
    consent->Answer(false);
    Play(100);
    ExpectNothing("refused");
    EXPECT_TRUE(QX_AdsManager::ConsentFlowComplete());
    EXPECT_FALSE(first->started);
    EXPECT_TRUE(sink->heard.empty());

    QX_AdsManager::ShowPrivacyOptionsForm();
    consent->Answer(true);
    Play(2);
    EXPECT_TRUE(QX_AdsManager::IsInterstitialReady());
    EXPECT_EQ(first->banners.size(), 1);
    EXPECT_TRUE(second->consent);
    ASSERT_FALSE(sink->heard.empty());
    EXPECT_EQ(sink->heard[0], "game_session_start");

    size_t heard = sink->heard.size();
    TarvikAnalytics::Track("waits");
    consent->given = false;
    Play(100);
    ExpectNothing("taken back");
    EXPECT_FALSE(first->consent);
    EXPECT_EQ(sink->heard.size(), heard);
}

TEST_F(AdvertTest, AQuestionThatFailsIsAskedAgain) {
    consent->works = false;
    Begin();
    ExpectNothing("nobody could ask");
    consent->works = true;
    Play(31);
    ASSERT_TRUE(consent->waiting);
    consent->Answer(true);
    Play(2);
    EXPECT_TRUE(QX_AdsManager::IsInterstitialReady());
    EXPECT_EQ(consent->asked, 2);
}

TEST_F(AdvertTest, ARewardIsPaidOnce) {
    consent->given = true;
    Begin();
    int rewards = 0;
    EXPECT_EQ(QX_AdsManager::ShowRewarded("Rewarded_Coins", [&] { rewards++; }), "");
    EXPECT_TRUE(TarvikServices::Fullscreen());
    first->last.opened();
    first->last.rewarded();
    first->last.rewarded();
    first->last.closed();
    first->last.rewarded();
    Play(1);
    EXPECT_EQ(rewards, 1);
    EXPECT_FALSE(TarvikServices::Fullscreen());

    EXPECT_EQ(QX_AdsManager::ShowRewarded("Rewarded_Coins", [&] { rewards++; }), "");
    first->last.opened();
    first->last.closed();
    Play(1);
    EXPECT_EQ(rewards, 1) << "closed too early";
}

TEST_F(AdvertTest, TheSecondNetworkStepsInForTheFirst) {
    consent->given = first->fails = true;
    Begin();
    int loads = first->loads;
    Play(25);
    EXPECT_EQ(first->loads, loads) << "no sooner than after 30 s";
    QX_AdsManager::ShowInterstitial();
    EXPECT_TRUE(first->shown.empty());
    EXPECT_TRUE(second->shown.contains(AdFormat::Interstitial));
    second->last.failed("torn");
    Play(1);
    EXPECT_FALSE(TarvikServices::Fullscreen());

    first->banner.failed("no banner");
    Play(1);
    EXPECT_TRUE(first->banners.empty());
    EXPECT_TRUE(second->banners.contains(BannerPlace::Centre));
}

TEST_F(AdvertTest, EachNetworkMayFillOneOfTwoBanners) {
    consent->given = true;
    Begin({{"BannerCount", "2"}, {"BannerMixedMode", "true"}});
    EXPECT_EQ(first->banners, std::set{BannerPlace::Left});
    EXPECT_EQ(second->banners, std::set{BannerPlace::Right});
}

TEST_F(AdvertTest, TheRectangleComesWhenAScreenWantsIt) {
    Begin({{"BannerCount", "0"}});
    QX_AdsManager::ShowMREC();
    Play(2);
    EXPECT_TRUE(first->banners.empty()) << "without consent";
    consent->Answer(true);
    Play(2);
    EXPECT_EQ(first->banners, std::set{BannerPlace::Rectangle});
    EXPECT_TRUE(second->banners.empty());
    EXPECT_FALSE(QX_AdsManager::BannerRequested()) << "it needs no strip";

    first->banner.failed("no rectangle");
    Play(1);
    EXPECT_TRUE(first->banners.empty());
    Play(16);
    EXPECT_EQ(first->banners.size(), 1) << "it is tried again";
    QX_AdsManager::HideMREC();
    Play(1);
    EXPECT_TRUE(first->banners.empty());
}

TEST_F(AdvertTest, SettingsFromAfarSwitchThemOff) {
    consent->given = true;
    Begin({{"BannerCount", "0"},
           {"Rewarded_Coins", "false"},
           {"UsePrimaryNetwork", "false"},
           {"InterstitialSecondEnabled", "false"},
           {"AnalyticsEnabled", "false"}});
    ExpectNothing("all is off");
    EXPECT_FALSE(first->started);
    EXPECT_TRUE(sink->heard.empty());
}

TEST_F(AdvertTest, AGreetingWaitsForItsAdvertButNotLong) {
    consent->given = first->fails = true;
    Begin();
    TarvikServices::ShowAppOpenAd("MainMenu");
    first->fails = false;
    Play(1);
    EXPECT_TRUE(first->shown.contains(AdFormat::AppOpen));
    first->last.closed();
    Play(6);
    first->shown.clear();
    first->fails = true;
    // Withdrawing consent discards the adverts that are already loaded.
    consent->given = false;
    Play(1);
    consent->given = true;
    Play(1);
    TarvikServices::ShowAppOpenAd("MainMenu");
    Play(8);
    first->fails = false;
    Play(40);
    EXPECT_TRUE(first->shown.empty());
}

TEST(TarvikAnalytics, NamesFitWhoCountsThem) {
    struct {
        const char *name, *key;
    } cases[] = {
        {"Ad Shown!", "ad_shown_"}, {"3d view", "event_3d_view"}, {"", "event_"}, {"_x", "event__x"}};
    for (auto& [name, key] : cases) EXPECT_EQ(TarvikAnalytics::Key(name), key);
    EXPECT_EQ(TarvikAnalytics::Key(std::string(60, 'a')).size(), 40);
}
