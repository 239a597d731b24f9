#include "screens/mobile/ads/VaelCommerceUI.h"
#include "services/mobile/QX_RemoteConfigManager.h"
#include "services/mobile/TarvikServices.h"
#include "services/mobile/Vendors.h"
#include "services/mobile/ads/QX_AdsManager.h"
#include "services/session/VaelSession.h"

namespace {
constexpr double AnswersWithin = 12; // seconds to wait for the player's answer about consent
}

Routine VaelCommerceUI::MenuArrival() {
    co_await Until{[] { return QX_RemoteConfigManager::DataLoaded() && !VaelSession::Covered(); }};
    co_await Until{[until = Time::Real() + AnswersWithin] {
        return QX_AdsManager::ConsentFlowComplete() || Time::Real() >= until;
    }};
    if (QX_RemoteConfigManager::IsAdEnabled("Show_Splash_Ad", false))
        TarvikServices::ShowAppOpenAd("MainMenu");
}

Routine VaelCommerceUI::GameplayLoadingAd() {
    if (!Vendors::Installed()) co_return;
    QX_AdsManager::CancelDeferredAppOpen();
    TarvikServices::Interstitial("Show_Menu_Ad");
    co_await Until{[] { return !TarvikServices::Fullscreen(); }};
}
