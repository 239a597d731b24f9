#pragma once
#include "Game.h"

#include <string>
#include <vector>

/// How long each frame of a measurement took in real time, or some of the work in it; in milliseconds.
class FrameTimes {
public:
    static constexpr double Hitch = 50; ///< players notice a frame this long

    /// Call this once a frame; the first call only starts the clock.
    void Next();
    void Add(double milliseconds);

    int Count() const { return int(times.size()); }
    double Mean() const;
    double MeanWithoutHitches() const; ///< mean of all frames if all are hitches
    double Slowest() const { return At(1); }
    /// Returns the time that this share of the frames doesn't exceed; 0 if there are no frames.
    double At(double share) const;
    int Hitches() const;

    /// "slowest 1% 21.3 ms (47 fps), slowest 60 ms, 1 over 50 ms"
    std::string Slow() const;

private:
    std::vector<double> times; ///< shortest first
    double last = -1;          ///< real time of the last `Next`, in seconds; −1 before the first
};
