#include "screens/mobile/VaelMobileServices.h"
#include "engine/core/Application.h"
#include "engine/core/Preferences.h"
#include "engine/ui/Text.h"
#include "play/tools/SweepingGame.h"
#include "screens/economy/VaelCoinShop.h"
#include "screens/menus/VaelPauseMenu.h"
#include "screens/mobile/AdvertCurtain.h"
#include "screens/mobile/ads/HouseAdvert.h"
#include "screens/mobile/ads/HouseVendors.h"
#include "services/mobile/QX_RemoteConfigManager.h"
#include "services/mobile/TarvikServices.h"
#include "ui/mobile/VaelBannerSpace.h"
#include "world/economy/WorldMoney.h"
#include "world/save/VaelSaveSlots.h"
#include "world/save/WorldProgress.h"

#include <gtest/gtest.h>

namespace {

/// The mobile edition with stand-ins for real adverts, to which the player has agreed.
struct AdvertGame : SweepingGame {
    explicit AdvertGame(const char* inMenus = "false") {
        Application::Facts().edition = Edition::Mobile;
        Preferences::SetText("Vael.HouseConsent", "yes");
        Vendors::Install(HouseVendors());
        VaelMobileServices::Boot();
        QX_RemoteConfigManager::Take(
            {{"GameplayAdTimer", "5"}, {"AdCooldownSeconds", "1"}, {"Show_Pause_Ad", inMenus}});
        Seconds(1);
    }
    ~AdvertGame() {
        FindFirst<VaelMobileServices>()->Object().DestroyNow();
        FindFirst<AdvertCurtain>()->Object().DestroyNow();
        TarvikServices::ResetState();
        QX_RemoteConfigManager::ResetState();
        Application::Facts().edition = Edition::Desktop;
    }
    static HouseAdvert* Advert() { return FindFirst<HouseAdvert>(); }
    void CloseAdvert() {
        ASSERT_TRUE(Advert());
        Advert()->Close();
        Seconds(0.5);
    }
};

} // namespace

TEST(VaelMobileServices, AnAdvertComesAfterAStretchOfPlay) {
    AdvertGame game;
    EXPECT_TRUE(VaelBannerSpace::Shown());
    game.Seconds(5.5);
    ASSERT_TRUE(FindObject("ToastPanel")) << "it is announced";
    EXPECT_FALSE(game.Advert());
    auto& menu = *FindFirst<VaelPauseMenu>();
    menu.Open();
    game.Seconds(4);
    EXPECT_FALSE(game.Advert()) << "never in a menu";
    menu.Close();
    game.Seconds(5);
    EXPECT_FALSE(game.Advert()) << "the stretch begins anew";
    game.Seconds(4);
    ASSERT_TRUE(game.Advert());
    EXPECT_EQ(Time::Scale(), 0);
    EXPECT_FALSE(VaelBannerSpace::Shown());
    game.CloseAdvert();
    EXPECT_EQ(Time::Scale(), 1);
}

TEST(VaelMobileServices, ThePauseMenuIsStillThereAfterItsAdvert) {
    AdvertGame game("true");
    auto& menu = *FindFirst<VaelPauseMenu>();
    menu.Open();
    game.Seconds(1);
    ASSERT_TRUE(game.Advert());
    game.Press(Key::Escape);
    EXPECT_FALSE(game.Advert()) << "Escape closes what lies on top";
    game.Seconds(0.5);
    EXPECT_TRUE(menu.IsOpen());
    EXPECT_FALSE(TarvikServices::Fullscreen());
}

TEST(VaelMobileServices, CoinsAreForThoseWhoWatchToTheEnd) {
    AdvertGame game;
    auto& shop = game.Player().Object().GetOrAdd<VaelCoinShop>();
    shop.Open();
    game.Frames(3);
    Decimal before = game.World().money.Balance(), reward = shop.AdReward();
    shop.WatchAd();
    game.Seconds(1);
    game.CloseAdvert();
    EXPECT_EQ(game.World().money.Balance(), before);
    shop.WatchAd();
    game.Seconds(4);
    game.CloseAdvert();
    EXPECT_GT(reward, 0);
    EXPECT_EQ(game.World().money.Balance(), before + reward);
    EXPECT_FALSE(shop.Status().empty());
    game.Seconds(5);
    EXPECT_TRUE(game.World().progress.PendingSave().Wait(60));
    EXPECT_EQ(VaelSaveSlots::Read(VaelSaveSlots::Active()).value().dollars, (before + reward).ToDouble())
        << "saved soon";
}
