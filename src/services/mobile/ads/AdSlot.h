#pragma once
#include "services/mobile/Vendors.h"

/// The next advert of one format from one network: loads it, keeps it until it is shown, and tries again
/// after a failure.
class AdSlot {
public:
    AdSlot(AdFormat format, std::string unit, bool growingPatience)
        : format(format), unit(std::move(unit)), growingPatience(growingPatience) {}

    bool Ready() const;
    /// Loads an advert if there is none to show. Call this a few times a second while adverts of this format
    /// are wanted.
    void Step(AdNetwork& network);
    void Hurry(); ///< somebody wants one now: loads without further waiting
    void Clear(); ///< call this when it is shown, or must not be

    const std::string& Unit() const { return unit; }

private:
    struct State {
        bool loading = false, held = false;
        int failures = 0; ///< in a row
        double asked = 0; ///< real time
        double next = 0;  ///< game time, so that nothing loads behind an advert
        double until = 0; ///< UTC
    };

    AdFormat format;
    std::string unit;
    bool growingPatience;                                     ///< waits 2, 4, 8 … seconds after failures
    std::shared_ptr<State> state = std::make_shared<State>(); ///< late answers find that it is gone
};
