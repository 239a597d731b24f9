#pragma once
#include "Game.h"
#include "engine/tasks/Task.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

/// Called by a vendor when something has finished, on any thread, and only once unless stated otherwise.
/// `error` is empty if it went well.
using Answered = std::function<void(const std::string& error)>;

/// Adverts that fill the window.
enum class AdFormat : uint8_t { Interstitial, Rewarded, RewardedInterstitial, AppOpen };
/// Banners at the top of the window, and a larger `Rectangle` in its lower left corner.
enum class BannerPlace : uint8_t { Centre, Left, Right, Rectangle };

/// A vendor calls these when something happens to an advert, on any thread and any number of times.
struct AdEvents {
    std::function<void()> opened, clicked, rewarded, closed;
    Answered failed; ///< it wasn't shown, and `closed` won't follow
    std::function<void(double value, const std::string& currency)> paid;
};

/// A vendor of adverts.
class AdNetwork {
public:
    virtual ~AdNetwork() = default;
    /// Called before `Start`, and whenever players change their mind. Without consent, nothing that was
    /// loaded may be kept.
    virtual void SetConsent(bool given) = 0;
    /// With `test`, the vendor shows only adverts that cost nobody anything, whichever units are requested.
    virtual void Start(std::string_view key, bool test, Answered done) = 0;
    virtual void Load(AdFormat format, std::string_view unit, Answered done) = 0;
    virtual void Show(AdFormat format, AdEvents events) = 0; ///< shows the last one loaded
    virtual void ShowBanner(BannerPlace place, std::string_view unit, AdEvents events) = 0;
    virtual void HideBanner(BannerPlace place) = 0;
};

/// Asks players whether they allow adverts and statistics, and keeps their answer.
class ConsentForm {
public:
    virtual ~ConsentForm() = default;
    virtual void Update(Answered done) = 0; ///< finds out whether this player must be asked for consent
    virtual bool Given() const = 0;         ///< false until the player has said yes
    virtual void ShowIfRequired(Answered done) = 0;
    virtual bool OptionsRequired() const = 0; ///< whether players must be offered a way to change their mind
    virtual void ShowOptions(Answered done) = 0;
};

/// Records what players do, for statistics.
class EventSink {
public:
    using Texts = std::map<std::string, std::string>;
    virtual ~EventSink() = default;
    virtual void Allow(bool on) = 0; ///< if off, it forgets everything not sent yet
    virtual void Send(std::string_view name, const Texts& parameters) = 0;
};

/// The outside services for adverts and statistics in the mobile edition, which has neither without them.
struct Vendors {
    std::unique_ptr<ConsentForm> consent; ///< required; the others may be missing
    std::unique_ptr<AdNetwork> firstNetwork, secondNetwork;
    std::unique_ptr<EventSink> firstSink, secondSink;

    /// Call this before the first frame, and only in the mobile edition.
    static void Install(std::unique_ptr<Vendors> vendors) { Slot() = std::move(vendors); }
    static Vendors* Installed() { return Slot().get(); }

private:
    static std::unique_ptr<Vendors>& Slot() {
        static std::unique_ptr<Vendors> slot;
        return slot;
    }
};

/// Wraps a vendor's call so that it runs on the game's thread, in the next frame.
template <class F> auto OnGameThread(F call) {
    return [call](auto... values) { engine::RunInNextFrame([call, values...] { call(values...); }); };
}
