#pragma once
#include <cstdint>

namespace engine {

/// The clocks of the game, most of which advance once per frame. Game time stands still while the scale is 0;
/// the interface mostly uses unscaled time. During a physics step, `Now` and `Delta` are those of the step.
class Time {
public:
    static double Now();      ///< game time in seconds
    static float Delta();     ///< game seconds since the last frame
    static double Unscaled(); ///< like `Now`, but unaffected by the scale
    static float UnscaledDelta();
    static double Real();        ///< real seconds since this was first called
    static double UtcSeconds();  ///< seconds since 1970
    static uint64_t Frame();     ///< counts frames from 1
    static float PhysicsDelta(); ///< the length of a physics step: 0.02 s
    static bool InPhysicsStep();
    static float Scale();
    static void SetScale(float scale);

    /// For tests: sets `Real` and `UtcSeconds` to these values. From then on, they advance only with the
    /// frames.
    static void UseTestClock(double real = 0, double utc = 1'800'000'000);

    // For the frame loop, and for tests
    static void BeginFrame(double seconds);
    static void SetPhysicsTime(double now); ///< the game time at which this frame's physics steps begin
    static void BeginPhysicsStep();
    static void EndPhysicsStep();
    static void Reset();
};

/// A high-resolution stopwatch, for measuring work against its time limit. It measures real time in tests,
/// too.
class Stopwatch {
public:
    Stopwatch() { Restart(); }
    void Restart();
    double Milliseconds() const;

private:
    int64_t start = 0;
};

} // namespace engine
