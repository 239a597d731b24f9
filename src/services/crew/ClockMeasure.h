#pragma once
#include "Game.h"
#include <deque>
#include <optional>

/// Measures how far another computer's clock is ahead of this one's. The caller asks that computer for its
/// time, and the answer is assumed to be right for the moment halfway between asking and hearing it. Of the
/// latest answers, the one that arrived fastest is the most exact; older ones are dropped, because clocks
/// drift apart. All times are in real seconds.
class ClockMeasure {
public:
    /// Whether it is time to ask. If true, the caller must ask now.
    bool Asks(double now);
    /// Takes an answer: the other computer was asked at `sent`, its clock showed `theirs`, and the answer
    /// arrived at `now`.
    void Hear(double sent, double theirs, double now);
    /// None before the first answer.
    std::optional<double> Offset() const;

private:
    struct Answer {
        double wait, offset;
    };
    int asked = 0;
    double next = 0;
    std::deque<Answer> answers; ///< oldest first
};
