#include "services/crew/ClockMeasure.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int FirstQuestions = 6; // asked every second, because other things wait for the shared clock
// Seconds between the first questions, between later ones, and within which an answer must arrive to count.
constexpr double FirstEvery = 1, Every = 10, LongestWait = 5;
constexpr size_t MostAnswers = 8;
constexpr double Drift = 0.05; // seconds by which the clocks may drift while an answer is kept

} // namespace

bool ClockMeasure::Asks(double now) {
    if (now < next) return false;
    next = now + (asked++ < FirstQuestions ? FirstEvery : Every);
    return true;
}

void ClockMeasure::Hear(double sent, double theirs, double now) {
    double wait = now - sent;
    if (!(wait >= 0 && wait <= LongestWait) || !std::isfinite(theirs)) return;
    Answer heard{wait, theirs + wait / 2 - now};
    // Drops answers from before one of the computers was suspended.
    std::erase_if(answers, [&](const Answer& old) {
        return std::abs(old.offset - heard.offset) > (old.wait + wait) / 2 + Drift;
    });
    answers.push_back(heard);
    if (answers.size() > MostAnswers) answers.pop_front();
}

std::optional<double> ClockMeasure::Offset() const {
    auto quickest = std::ranges::min_element(answers, {}, &Answer::wait);
    return quickest == answers.end() ? std::nullopt : std::optional(quickest->offset);
}
