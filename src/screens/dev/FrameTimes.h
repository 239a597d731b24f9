#pragma once
#include "Game.h"

#include <string>
#include <vector>

/// How long the frames of a measurement took in real time, in milliseconds.
class FrameTimes {
public:
    static constexpr double Hitch = 50; ///< players notice a frame this long

    /// Call this once a frame; the first call only starts the clock.
    void Next();
    void Add(double milliseconds);

    int Count() const { return int(times.size()); }
    double Mean() const;
    double MeanWithoutHitches() const; ///< of all frames, if all are hitches
    double Slowest() const { return At(1); }
    /// The frame time that exceeds this share of all; 0 if there are none.
    double At(double share) const;
    int Hitches() const;

    /// "slowest 1% 21.3 ms (47 fps), slowest 60 ms, 1 over 50 ms"
    std::string Slow() const;

private:
    std::vector<double> times; ///< shortest first
    double last = -1;          ///< seconds
};
