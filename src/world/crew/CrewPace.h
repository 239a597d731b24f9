#pragma once
#include "engine/core/Time.h"

#include <algorithm>

/// Limits how much a crewmate can have done by now, so that a modified game can't claim more dust or distance
/// than is possible. An unused allowance is kept for a while, since a bad connection delivers much at once.
class CrewPace {
public:
    static constexpr double KeptSeconds = 60; ///< how long an unused allowance is kept by default

    double Left(double aSecond, double keptSeconds = KeptSeconds) const {
        return std::min(engine::Time::Unscaled() - used, keptSeconds) * aSecond;
    }
    /// Counts what was done. Returns false, and counts nothing, if it is more than is possible.
    bool Take(double amount, double aSecond, double keptSeconds = KeptSeconds) {
        if (!(amount <= Left(aSecond, keptSeconds) * (1 + Rounding))) return false;
        used = std::max(used, engine::Time::Unscaled() - keptSeconds) + amount / aSecond;
        return true;
    }

private:
    static constexpr double Rounding = 1e-6;
    /// Unscaled time. The allowance has been growing since then; `Take` moves this forward by the time that
    /// its amount takes.
    double used = -1e9;
};
