#pragma once
#include "Game.h"
#include <deque>
#include <optional>

/// Finds out how far another machine's clock is ahead: it is asked for its time, and halfway between question
/// and answer it showed what it says. The quickest of the last answers is the nearest to the truth; older
/// ones go, since clocks drift apart. All times in real seconds.
class ClockMeasure {
public:
    /// Whether a question is due; it counts as asked.
    bool Asks(double now);
    /// Takes an answer: the other clock was asked at `sent` and said `theirs`, which is heard `now`.
    void Hear(double sent, double theirs, double now);
    /// None before the first answer.
    std::optional<double> Offset() const;

private:
    struct Answer {
        double wait, offset;
    };
    int asked = 0;
    double next = 0;
    std::deque<Answer> answers; ///< the oldest first
};
