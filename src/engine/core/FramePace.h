#pragma once

namespace engine {

/// Evens out the lengths of frames. A screen shows frames at equal intervals, but their measured lengths vary
/// a little: if the game used those, all movement would tremble. Over time, the lengths still add up to the
/// real time.
class FramePace {
public:
    /// Returns by how many seconds the game advances in a frame that began `measured` seconds after the last
    /// one.
    double Even(double measured);

private:
    double usual = 0, owed = 0;
};

} // namespace engine
