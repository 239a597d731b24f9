#pragma once
#include "Game.h"
#include "engine/core/Event.h"

#include <functional>
#include <string_view>

/// Decides when adverts may interrupt the game, in the mobile edition. While one fills the window, the sound
/// pauses, and so does the world unless a crew shares it. `QX_AdsManager` provides the adverts. Main thread
/// only, except `EndFullscreen`.
class TarvikServices {
public:
    // Adverts that fill the window
    static bool Fullscreen();
    static Event<bool>& FullscreenChanged(); ///< true when one begins, false when it is over
    static void BeginFullscreen();
    static void NativeAdOpened(); ///< call this when the advert becomes visible
    /// Resumes the game in the next frame. May be called any number of times, even if the advert never
    /// appeared.
    static void EndFullscreen();
    /// Call this once a frame while an advert fills the window. It keeps the world paused, unless a crew
    /// shares it, and resumes the game if no advert appears.
    static void Watch();

    /// Call this where an advert may interrupt the game. Does nothing if the settings forbid it, or too soon
    /// after the last one.
    static void Interstitial(std::string_view placement);
    static bool IsInterstitialReady(); ///< whether one is loaded, and the last advert is long enough ago
    static int AdCooldown();           ///< seconds after an advert until `Interstitial` may show another
    /// Shows the advert that greets players in the menu, unless the settings forbid it or another advert
    /// ended only a few seconds ago.
    static void ShowAppOpenAd(std::string_view placement);
    /// Reports what an advert has earned, for statistics.
    static void AdRevenue(std::string_view network, std::string_view format, std::string_view unit,
                          double value, std::string_view currency);

    static void OpenPrivacyPolicy();
    /// Wraps an action so that it runs only once, however often it is called.
    static std::function<void()> Once(std::function<void()> action);

    static void ResetState();
};
