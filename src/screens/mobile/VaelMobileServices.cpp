#include "screens/mobile/VaelMobileServices.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/scene/Scenes.h"
#include "screens/economy/VaelCoinShop.h"
#include "screens/menus/VaelPauseMenu.h"
#include "screens/mobile/AdvertCurtain.h"
#include "screens/mobile/ads/HouseVendors.h"
#include "screens/mobile/ads/VaelCommerceUI.h"
#include "services/mobile/ads/QX_AdsManager.h"
#include "services/mobile/statistics/TarvikAnalytics.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelLoc.h"
#include "ui/mobile/QX_Toast.h"
#include "ui/mobile/VaelBannerSpace.h"
#include "ui/screen/Screens.h"

namespace {

constexpr double StepSeconds = 0.25;

bool WatchForCoins(std::function<void()> rewarded) {
    // Players who haven't consented to adverts needn't be told to try again later.
    if (!QX_AdsManager::ConsentReady()) return true;
    std::string_view refusal = QX_AdsManager::ShowRewarded("Rewarded_Coins", std::move(rewarded));
    if (!refusal.empty()) QX_Toast::Show(VaelLoc::T(refusal));
    return true;
}

} // namespace

void VaelMobileServices::Boot() {
    if (!Application::Mobile()) return;
    if (Application::HasArgument("--house-adverts")) Vendors::Install(HouseVendors());
    if (!Vendors::Installed() || FindFirst<VaelMobileServices>()) return;
    AdvertCurtain::Boot();
    SceneObject& object = SceneObject::Create("Mobile services");
    object.SurviveSceneChanges();
    object.Add<VaelMobileServices>();
}

void VaelMobileServices::OnCreated() {
    VaelCoinShop::ShowAdvert = WatchForCoins;
    Scenes::Loaded().Add(this, &VaelMobileServices::EnterScene);
    EnterScene(Scenes::Active());
}

void VaelMobileServices::OnDestroyed() {
    VaelCoinShop::ShowAdvert = nullptr;
    VaelBannerSpace::Shown() = false;
}

void VaelMobileServices::EnterScene(const std::string& name) {
    TarvikAnalytics::EnterScene(name);
    QX_AdsManager::CancelDeferredAppOpen();
    Stop(arrival);
    if (name == VaelSession::MenuScene) arrival = Run(VaelCommerceUI::MenuArrival());
}

void VaelMobileServices::Update() {
    played += Time::Delta();
    if (Time::Unscaled() < nextStep) return;
    nextStep = Time::Unscaled() + StepSeconds;
    QX_AdsManager::Step(!VaelSession::Covered() && !Screens::HideBanner());
    VaelBannerSpace::Shown() = QX_AdsManager::BannerRequested();
    bool plays = VaelSession::InGame() && !VaelSession::Covered() && !VaelPauseMenu::AnyOpen();
    TarvikAnalytics::Step(plays ? played : 0);
    timer.Advance(std::exchange(played, 0));
}
