#pragma once
#include "services/mobile/Vendors.h"

/// Reports what players do in the mobile edition to two statistics services, but only with the player's
/// consent: without it, no event is kept. Main thread only.
class TarvikAnalytics {
public:
    using Texts = EventSink::Texts;
    enum class Sink : uint8_t { First, Second };

    /// Reports an event to both services, with the scene, the run and the seconds played.
    static void Track(std::string_view name, Texts parameters = {});
    /// Reports an event to one service, without adding anything. `Step` sends it.
    static void Send(Sink sink, std::string_view name, Texts parameters = {});
    /// Turns a name into one that both services accept: small letters, digits and underscores, at most 40
    /// characters.
    static std::string Key(std::string_view name);

    // Adverts. Formats and networks go by the names used in the statistics
    static void RequestAd(std::string_view placement, std::string_view format);
    static void Presenting(std::string_view format); ///< an advert is about to fill the window
    static void AdShown(std::string_view format, std::string_view network);
    static void AdClicked(std::string_view format, std::string_view network);
    static void AdFailed(std::string_view format);
    static void AdClosed();
    static void RewardEarned(std::string_view placement);

    /// Call this when the player gives or withdraws consent. Withdrawing it discards everything not sent yet.
    static void Allow(bool given);
    static void EnterScene(std::string_view name);
    /// Sends some of what is waiting. Call this a few times per second, with the seconds actually played
    /// since the last call.
    static void Step(float played);

    static void ResetState();
};
