#pragma once

/// The times of the film at the end, in seconds from its start, for both the pictures and the music. Names
/// with `Seconds` are durations.
struct EndingTimes {
    static constexpr float FlyOut = 4.8f; ///< when the camera's climb from the player into space ends
    // The moon begins to shine, and a light runs across it
    static constexpr float ShineFrom = 4.2f, ShineFull = 8.4f, SweepAt = 4.7f, SweepSeconds = 1.1f;
    // The moon's light gathers, becomes a beam, and heats the Earth
    static constexpr float GlintFrom = 6.9f, GlintTo = 15.3f, BeamAt = 8.2f, HeatFrom = 8.5f,
                           HeatFull = 14.8f;
    static constexpr float ChargeFrom = 15, BlastAt = 15.6f, BlastSeconds = 6;
    static constexpr float TingAt = 21.2f, TingSeconds = 0.9f; ///< the last sparkle, on the moon's rim
    static constexpr float FadeFrom = 22.8f, FadeSeconds = 2.4f, End = 25.4f;
};
