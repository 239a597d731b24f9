#pragma once
#include "Game.h"
#include <deque>
#include <optional>

/// Measures how far another machine's clock is ahead of this one's: it asks for the time, and assumes that
/// the answer was true halfway between question and answer. Of the latest answers, the quickest is the most
/// exact; older ones are dropped, because clocks drift apart. All times are in real seconds.
class ClockMeasure {
public:
    /// Whether it is time to ask. If so, it counts as asked.
    bool Asks(double now);
    /// Takes an answer: the other machine, asked at `sent`, said `theirs`, and the answer arrived at `now`.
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
