#pragma once
#include "Game.h"
#include "engine/tasks/Task.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

/// How something ended that took a while: empty, or what went wrong. Vendors call it once, on any thread.
using Answered = std::function<void(const std::string& error)>;

enum class AdFormat : uint8_t {
    Interstitial,
    Rewarded,
    RewardedInterstitial,
    AppOpen
}; ///< they fill the window
/// At the window's top, and a larger one in its lower left corner.
enum class BannerPlace : uint8_t { Centre, Left, Right, Rectangle };

/// What happens to an advert that is shown. Vendors call these on any thread, and as often as they like.
struct AdEvents {
    std::function<void()> opened, clicked, rewarded, closed;
    Answered failed; ///< it wasn't shown, and won't be `closed`
    std::function<void(double value, const std::string& currency)> paid;
};

/// Whoever brings adverts.
class AdNetwork {
public:
    virtual ~AdNetwork() = default;
    /// Comes before `Start`, and whenever players change their mind. Without it nothing that was loaded may
    /// be kept.
    virtual void SetConsent(bool given) = 0;
    /// `test`: only adverts that cost nobody anything, whatever units are asked for.
    virtual void Start(std::string_view key, bool test, Answered done) = 0;
    virtual void Load(AdFormat format, std::string_view unit, Answered done) = 0;
    virtual void Show(AdFormat format, AdEvents events) = 0; ///< what was loaded last
    virtual void ShowBanner(BannerPlace place, std::string_view unit, AdEvents events) = 0;
    virtual void HideBanner(BannerPlace place) = 0;
};

/// Whoever asks players whether they allow adverts and statistics, and keeps their answer.
class ConsentForm {
public:
    virtual ~ConsentForm() = default;
    virtual void Update(Answered done) = 0; ///< learns whether this player must be asked
    virtual bool Given() const = 0;         ///< false until the player has said yes
    virtual void ShowIfRequired(Answered done) = 0;
    virtual bool OptionsRequired() const = 0; ///< players must find a way to change their mind
    virtual void ShowOptions(Answered done) = 0;
};

/// Whoever counts what players do.
class EventSink {
public:
    using Texts = std::map<std::string, std::string>;
    virtual ~EventSink() = default;
    virtual void Allow(bool on) = 0; ///< off: it forgets what it hasn't sent
    virtual void Send(std::string_view name, const Texts& parameters) = 0;
};

/// All that the mobile edition needs from others, or nothing: then it has neither adverts nor statistics.
struct Vendors {
    std::unique_ptr<ConsentForm> consent; ///< always; the others may be missing
    std::unique_ptr<AdNetwork> firstNetwork, secondNetwork;
    std::unique_ptr<EventSink> firstSink, secondSink;

    /// Before the first frame, and only in the mobile edition.
    static void Install(std::unique_ptr<Vendors> vendors) { Slot() = std::move(vendors); }
    static Vendors* Installed() { return Slot().get(); }

private:
    static std::unique_ptr<Vendors>& Slot() {
        static std::unique_ptr<Vendors> slot;
        return slot;
    }
};

/// Does what a vendor reports in the next frame of the game, on its own thread.
template <class F> auto OnGameThread(F call) {
    return [call](auto... values) { engine::RunInNextFrame([call, values...] { call(values...); }); };
}
