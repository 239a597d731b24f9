#pragma once
#include "Game.h"

#include <functional>
#include <string_view>

/// Gets adverts from two networks, in the mobile edition and only with the player's consent: no answer means
/// no. The operators' settings say which network goes first, and what each may show. Without `Vendors` it
/// does nothing. `TarvikServices` decides when an advert may interrupt the game. Main thread only.
class QX_AdsManager {
public:
    /// Follows consent and settings, and keeps adverts loaded. Call this a few times per second.
    static void Step(bool bannersMayShow);

    // Consent
    static bool ConsentReady();
    static bool ConsentFlowComplete(); ///< whether asking is over, even if it failed or wasn't needed
    static bool IsPrivacyOptionsRequired();
    static void ShowPrivacyOptionsForm();

    // Adverts that fill the window
    static bool IsInterstitialReady();
    static void RequestInterstitialLoad();
    static void ShowInterstitial();
    /// Shows an advert for a reward, which is paid at most once. If it can't, returns the reason, in English.
    static std::string_view ShowRewarded(std::string_view placement, std::function<void()> reward);
    /// If none is ready, waits a few seconds for one.
    static void ShowAppOpenAd();
    static void CancelDeferredAppOpen();

    /// Whether a banner is wanted at the top of the window, even if none has loaded yet.
    static bool BannerRequested();

    /// Shows a larger banner in the lower left corner, for screens with room for it. Only the first network
    /// has them.
    static void ShowMREC();
    static void HideMREC();

    static void ResetState();
};
