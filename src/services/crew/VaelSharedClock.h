#pragma once
#include "Game.h"

/// One clock for the whole crew, in real seconds: the host's. Shared events are scheduled on it. Main thread
/// only.
class VaelSharedClock {
public:
    static double Local(); ///< this machine's clock, since the game started
    static double Now();
    /// False for a guest who hasn't measured the host's clock yet: anything scheduled on shared time waits.
    static bool Ready();

    static double Offset(); ///< how far the host's clock is ahead of this machine's
    static void Measured(double offset);
    static void Forget();
    static void ResetState() { Forget(); }
};
