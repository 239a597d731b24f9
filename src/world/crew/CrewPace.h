#pragma once
#include "engine/core/Time.h"

#include <algorithm>

/// How much a crewmate can have done by now, at a limited rate: their word alone doesn't make dust, or take
/// them round the moon. What they leave unused is kept for a while, since a bad line brings much at once.
class CrewPace {
public:
    static constexpr double KeptSeconds = 60; ///< longer than any line may be silent

    double Left(double aSecond, double keptSeconds = KeptSeconds) const {
        return std::min(engine::Time::Unscaled() - used, keptSeconds) * aSecond;
    }
    /// Counts what was done; false, and nothing is counted, when it can't be.
    bool Take(double amount, double aSecond, double keptSeconds = KeptSeconds) {
        if (!(amount <= Left(aSecond, keptSeconds) * (1 + Rounding))) return false;
        used = std::max(used, engine::Time::Unscaled() - keptSeconds) + amount / aSecond;
        return true;
    }

private:
    static constexpr double Rounding = 1e-6;
    double used = -1e9; ///< the unscaled time up to which it is used up
};
