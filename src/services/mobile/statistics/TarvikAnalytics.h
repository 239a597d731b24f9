#pragma once
#include "services/mobile/Vendors.h"

/// What players do in the mobile edition, told to two who count it: only with the player's consent, and
/// nothing is kept without it. Main thread only.
class TarvikAnalytics {
public:
    using Texts = EventSink::Texts;
    enum class Sink : uint8_t { First, Second };

    /// Told to both, with the scene, the run and the seconds played.
    static void Track(std::string_view name, Texts parameters = {});
    /// Told to one as it is. It leaves with the next ones.
    static void Send(Sink sink, std::string_view name, Texts parameters = {});
    /// A name as both take it: small letters, digits and underscores, at most 40.
    static std::string Key(std::string_view name);

    // Adverts. Formats and networks by the names that statistics know them by
    static void RequestAd(std::string_view placement, std::string_view format);
    static void Presenting(std::string_view format); ///< one is about to fill the window
    static void AdShown(std::string_view format, std::string_view network);
    static void AdClicked(std::string_view format, std::string_view network);
    static void AdFailed(std::string_view format);
    static void AdClosed();
    static void RewardEarned(std::string_view placement);

    /// The player's consent has come, or is taken back: then all that waits is forgotten.
    static void Allow(bool given);
    static void EnterScene(std::string_view name);
    /// Sends some of what waits. A few times a second, with the seconds that were really played since.
    static void Step(float played);

    static void ResetState();
};
