#pragma once
#include "Game.h"
#include "engine/core/Event.h"

#include <functional>
#include <string_view>

/// Adverts and the game under them, in the mobile edition: holds the game still while one fills the window,
/// and says when the next may come. `QX_AdsManager` brings it. Main thread only, but for `EndFullscreen`.
class TarvikServices {
public:
    // While one fills the window
    static bool Fullscreen();
    static Event<bool>& FullscreenChanged(); ///< begun, or over
    static void BeginFullscreen();
    static void NativeAdOpened(); ///< it can be seen
    /// Any number of times, also when it never appeared.
    static void EndFullscreen();
    /// Gives the game back if nothing appeared. Once a frame, while it is held.
    static void Watch();

    /// Somebody has reached a place where an advert may interrupt the game. Nothing happens while the
    /// settings say no, or too soon after the last one.
    static void Interstitial(std::string_view placement);
    static bool IsInterstitialReady(); ///< and it may come now
    static int AdCooldown();           ///< seconds
    /// The same for the greeting in the menu, which has its own pause.
    static void ShowAppOpenAd(std::string_view placement);
    /// What an advert has earned, for statistics.
    static void AdRevenue(std::string_view network, std::string_view format, std::string_view unit,
                          double value, std::string_view currency);

    static void OpenPrivacyPolicy();
    /// An action that happens once, however often it is reported.
    static std::function<void()> Once(std::function<void()> action);

    static void ResetState();
};
