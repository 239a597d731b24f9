#pragma once
#include "services/mobile/Vendors.h"

/// The next advert of one format from one network: loads it, keeps it until it is shown, and tries again
/// after a failure.
class AdSlot {
public:
    AdSlot(AdFormat format, std::string unit, bool growingPatience)
        : format(format), unit(std::move(unit)), growingPatience(growingPatience) {}

    bool Ready() const;
    /// Loads an advert if there is none to show. Call this a few times per second while adverts of this
    /// format are wanted.
    void Step(AdNetwork& network);
    void Hurry(); ///< ends the wait after a failure: `Step` then tries again at once
    void Clear(); ///< call this when the advert is shown, or must not be

    const std::string& Unit() const { return unit; }

private:
    struct State {
        bool loading = false, held = false;
        int failures = 0; ///< in a row
        double asked = 0; ///< when the advert was requested; real time
        double next = 0;  ///< when to load again after a failure; game time
        double until = 0; ///< when the loaded advert expires; UTC
    };

    AdFormat format;
    std::string unit;
    bool growingPatience; ///< waits 2, 4, 8 … seconds after failures
    /// `Clear` replaces this, so that answers to earlier requests are ignored.
    std::shared_ptr<State> state = std::make_shared<State>();
};
