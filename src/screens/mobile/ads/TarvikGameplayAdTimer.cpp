#include "screens/mobile/ads/TarvikGameplayAdTimer.h"
#include "engine/core/Time.h"
#include "play/onboarding/VaelEnding.h"
#include "screens/menus/VaelPauseMenu.h"
#include "services/mobile/QX_RemoteConfigManager.h"
#include "services/mobile/TarvikServices.h"
#include "services/mobile/ads/QX_AdsManager.h"
#include "services/mobile/statistics/TarvikAnalytics.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelLoc.h"
#include "ui/mobile/QX_AdTimerToast.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr const char* Placement = "Show_GameplayTimer_Ad";
// Seconds. `UsualInterval` applies if the remote settings don't name another. If no advert is ready, the next
// try comes after `TriesAgain`.
constexpr int UsualInterval = 60;
constexpr float CountdownFrom = 3, TriesAgain = 10;

bool Off() {
    return !VaelSession::InGame() || VaelSession::Covered() || VaelPauseMenu::AnyOpen() ||
           VaelEnding::Playing() || TarvikServices::Fullscreen() || Time::Scale() <= 0 ||
           !QX_RemoteConfigManager::IsAdEnabled(Placement, false);
}

} // namespace

void TarvikGameplayAdTimer::StopCountdown() {
    countdown = -1;
    QX_AdTimerToast::Hide();
}

void TarvikGameplayAdTimer::ResetTimer() {
    elapsed = 0;
    StopCountdown();
}

void TarvikGameplayAdTimer::Advance(float seconds) {
    auto interval = float(QX_RemoteConfigManager::GetInt("GameplayAdTimer", UsualInterval));
    if (interval < 1 || Off()) return ResetTimer();
    if (Screen::TakesAll()) return StopCountdown();
    if (countdown < 0) {
        float step = std::min(seconds, std::max(interval - elapsed, 0.0f));
        elapsed += step;
        seconds -= step;
        if (elapsed < interval) return;
        if (!TarvikServices::IsInterstitialReady()) {
            QX_AdsManager::RequestInterstitialLoad();
            elapsed = std::max(interval - TriesAgain, 0.0f);
            return;
        }
        countdown = CountdownFrom;
        TarvikAnalytics::Track("ad_timer_countdown");
    }
    countdown -= seconds;
    if (countdown > 0) return QX_AdTimerToast::UpdateText(VaelLoc::F("Ad in {0}", int(std::ceil(countdown))));
    ResetTimer();
    TarvikServices::Interstitial(Placement);
}
