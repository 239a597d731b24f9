#pragma once
#include "Game.h"
#include "engine/core/Event.h"

#include <functional>
#include <string_view>

/// Adverts and the game under them, in the mobile edition: pauses the game while an advert fills the window,
/// and says when the next may come. `QX_AdsManager` provides the adverts. Main thread only, except
/// `EndFullscreen`.
class TarvikServices {
public:
    // Adverts that fill the window
    static bool Fullscreen();
    static Event<bool>& FullscreenChanged(); ///< true when one begins, false when it is over
    static void BeginFullscreen();
    static void NativeAdOpened(); ///< call this when it becomes visible
    /// May be called any number of times, even if the advert never appeared.
    static void EndFullscreen();
    /// Resumes the game if nothing appeared. Call this once a frame while the game is paused.
    static void Watch();

    /// Call this where an advert may interrupt the game. Does nothing if the settings forbid it, or too soon
    /// after the last one.
    static void Interstitial(std::string_view placement);
    static bool IsInterstitialReady(); ///< one is loaded, and may be shown now
    static int AdCooldown();           ///< seconds until the next may come
    /// The same for the advert that greets players in the menu, which has a waiting time of its own.
    static void ShowAppOpenAd(std::string_view placement);
    /// Reports what an advert has earned, for statistics.
    static void AdRevenue(std::string_view network, std::string_view format, std::string_view unit,
                          double value, std::string_view currency);

    static void OpenPrivacyPolicy();
    /// Wraps an action so that it runs only once, however often it is called.
    static std::function<void()> Once(std::function<void()> action);

    static void ResetState();
};
