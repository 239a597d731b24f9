#pragma once
#include "Game.h"

#include <string>
#include <vector>

/// How long the frames of a measurement took, in milliseconds, by the real clock.
class FrameTimes {
public:
    static constexpr double Hitch = 50; ///< whoever plays sees one that long

    /// To be called once a frame; the first call only starts the clock.
    void Next();
    void Add(double milliseconds);

    int Count() const { return int(times.size()); }
    double Mean() const;
    double MeanWithoutHitches() const; ///< of all when there are no others
    double Slowest() const { return At(1); }
    /// The one that is longer than this share of them; 0 without any.
    double At(double share) const;
    int Hitches() const;

    /// "slowest 1% 21.3 ms (47 fps), slowest 60 ms, 1 over 50 ms"
    std::string Slow() const;

private:
    std::vector<double> times; ///< the shortest first
    double last = -1;          ///< seconds
};
