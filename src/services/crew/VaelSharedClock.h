#pragma once
#include "Game.h"

/// One clock for the whole crew, in real seconds: the host's. Shared events are scheduled on it. Main thread
/// only.
class VaelSharedClock {
public:
    static double Local(); ///< this computer's clock, see `Time::Real`
    static double Now();
    /// False for a guest who hasn't measured the host's clock yet.
    static bool Ready();

    static double Offset(); ///< seconds that the host's clock is ahead of this computer's
    static void Measured(double offset);
    static void Forget();
    static void ResetState() { Forget(); }
};
