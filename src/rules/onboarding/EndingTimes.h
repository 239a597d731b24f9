#pragma once

/// When things happen in the film at the end, in seconds from its start. Picture and music both keep to it.
struct EndingTimes {
    static constexpr float FlyOut = 4.8f; ///< how long the flight takes
    // The moon begins to shine, and a light runs across it
    static constexpr float ShineFrom = 4.2f, ShineFull = 8.4f, SweepAt = 4.7f, SweepSeconds = 1.1f;
    // Its beam gathers, leaves, and heats the Earth
    static constexpr float GlintFrom = 6.9f, GlintTo = 15.3f, BeamAt = 8.2f, HeatFrom = 8.5f,
                           HeatFull = 14.8f;
    static constexpr float ChargeFrom = 15, BlastAt = 15.6f, BlastSeconds = 6;
    static constexpr float TingAt = 21.2f, TingSeconds = 0.9f; ///< the last sparkle
    static constexpr float FadeFrom = 22.8f, FadeSeconds = 2.4f, End = 25.4f;
};
