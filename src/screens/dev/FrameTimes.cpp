#include "screens/dev/FrameTimes.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"

#include <algorithm>
#include <numeric>
#include <span>
#include <utility>

namespace {

double MeanOf(std::span<const double> times) {
    return times.empty() ? 0 : std::accumulate(times.begin(), times.end(), 0.0) / double(times.size());
}

} // namespace

void FrameTimes::Next() {
    double now = Time::Real(), before = std::exchange(last, now);
    if (before >= 0) Add((now - before) * 1000);
}

void FrameTimes::Add(double time) { times.insert(std::ranges::upper_bound(times, time), time); }

double FrameTimes::Mean() const { return MeanOf(times); }

double FrameTimes::MeanWithoutHitches() const {
    size_t fluent = times.size() - size_t(Hitches());
    return MeanOf(fluent > 0 ? std::span(times).first(fluent) : std::span(times));
}

double FrameTimes::At(double share) const {
    return times.empty() ? 0 : times[std::min(times.size() - 1, size_t(double(times.size()) * share))];
}

int FrameTimes::Hitches() const { return int(times.end() - std::ranges::lower_bound(times, Hitch)); }

std::string FrameTimes::Slow() const {
    double slow = At(0.99);
    return Format("slowest 1% {:.1f} ms ({:.0f} fps), slowest {:.0f} ms, {} over 50 ms", slow, 1000 / slow,
                  Slowest(), Hitches());
}
