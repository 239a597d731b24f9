#include "services/crew/ClockMeasure.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int FirstQuestions = 6; // soon after each other: things wait for the common time
constexpr double FirstEvery = 1, Every = 10, LongestWait = 5; // seconds
constexpr size_t MostAnswers = 8;

} // namespace

bool ClockMeasure::Asks(double now) {
    if (now < next) return false;
    next = now + (asked++ < FirstQuestions ? FirstEvery : Every);
    return true;
}

void ClockMeasure::Hear(double sent, double theirs, double now) {
    double wait = now - sent;
    if (!(wait >= 0 && wait <= LongestWait) || !std::isfinite(theirs)) return;
    answers.push_back({wait, theirs + wait / 2 - now});
    if (answers.size() > MostAnswers) answers.pop_front();
}

std::optional<double> ClockMeasure::Offset() const {
    auto quickest = std::ranges::min_element(answers, {}, &Answer::wait);
    return quickest == answers.end() ? std::nullopt : std::optional(quickest->offset);
}
