#pragma once
#include <cstdint>

namespace engine {

/// The clocks of the game, set once a frame. Game time stands still while the scale is 0; screens and timers
/// of the interface use unscaled time. In a physics step, `Now` and `Delta` mean the step's.
class Time {
public:
    static double Now();      ///< game time in seconds
    static float Delta();     ///< game seconds since the last frame
    static double Unscaled(); ///< seconds of frames, whatever the scale
    static float UnscaledDelta();
    static double Real();        ///< seconds since the process started, at this moment
    static double UtcSeconds();  ///< seconds since 1970, at this moment
    static uint64_t Frame();     ///< counts frames from 1
    static float PhysicsDelta(); ///< the length of a physics step: 0.02 s
    static bool InPhysicsStep();
    static float Scale();
    static void SetScale(float scale);

    /// Real time and UTC move only with the frames from now on, starting at these values.
    static void UseTestClock(double real = 0, double utc = 1'800'000'000);

    // For the frame loop.
    static void BeginFrame(double seconds);
    static void SetPhysicsTime(double now); ///< of the last step
    static void BeginPhysicsStep();
    static void EndPhysicsStep();
    static void Reset();
};

/// A high-resolution stopwatch for budgets. It measures real time in tests too.
class Stopwatch {
public:
    Stopwatch() { Restart(); }
    void Restart();
    double Milliseconds() const;

private:
    int64_t start = 0;
};

} // namespace engine
