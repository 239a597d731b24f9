#pragma once
#include "Game.h"

/// One time line for the whole crew, in real seconds: the host's clock. Shared events are planned on it. Main
/// thread only.
class VaelSharedClock {
public:
    static double Local(); ///< this machine's, since the game started
    static double Now();
    /// False for a guest who hasn't measured the host's clock yet: whatever is planned on shared time waits.
    static bool Ready();

    static double Offset(); ///< of the host's clock, ahead of this machine's
    static void Measured(double offset);
    static void Forget();
    static void ResetState() { Forget(); }
};
