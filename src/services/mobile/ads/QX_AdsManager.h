#pragma once
#include "Game.h"

#include <functional>
#include <string_view>

/// Brings adverts from two networks, in the mobile edition and only with the player's consent: no answer is
/// no. Settings from afar say which network goes first, and what each may show. Without `Vendors` it does
/// nothing. `TarvikServices` decides when one may come. Main thread only.
class QX_AdsManager {
public:
    /// Follows consent and settings, and keeps adverts ready. A few times a second.
    static void Step(bool bannersMayShow);

    // Consent
    static bool ConsentReady();
    static bool ConsentFlowComplete(); ///< the player has been asked, whatever they said
    static bool IsPrivacyOptionsRequired();
    static void ShowPrivacyOptionsForm();

    // What fills the window
    static bool IsInterstitialReady();
    static void RequestInterstitialLoad();
    static void ShowInterstitial();
    /// For a reward, which comes at most once. Otherwise says why not, in English.
    static std::string_view ShowRewarded(std::string_view placement, std::function<void()> reward);
    /// Waits a few seconds for one when none is ready.
    static void ShowAppOpenAd();
    static void CancelDeferredAppOpen();

    /// Banners are wanted at the top of the window, whether or not one has come yet.
    static bool BannerRequested();

    /// A larger one in the lower left corner, for screens with room for it. Of the first network only.
    static void ShowMREC();
    static void HideMREC();

    static void ResetState();
};
