#pragma once

namespace engine {

/// Evens out the lengths of frames. A screen shows them at an even pace, though they begin a little early or
/// late: moved by their measured lengths, everything would tremble. Keeps up with the real clock.
class FramePace {
public:
    /// By how many seconds the game goes on in a frame that began `measured` seconds after the last one.
    double Even(double measured);

private:
    double usual = 0, owed = 0;
};

} // namespace engine
