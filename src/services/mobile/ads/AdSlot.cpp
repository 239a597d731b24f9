#include "services/mobile/ads/AdSlot.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"

#include <algorithm>
#include <cmath>

namespace {
// Seconds: how long a network may take to answer, the wait after a failure, the longest such wait with
// `growingPatience`, and the age up to which a loaded advert may still be shown.
constexpr double AnswersWithin = 60, TriesAgain = 30, MostPatience = 300;
constexpr double KeepsFor = 4 * 3600;
} // namespace

bool AdSlot::Ready() const { return state->held && Time::UtcSeconds() < state->until; }
void AdSlot::Hurry() { state->next = 0; }
void AdSlot::Clear() { state = std::make_shared<State>(); }

void AdSlot::Step(AdNetwork& network) {
    State& now = *state;
    bool waits = now.loading && Time::Real() < now.asked + AnswersWithin;
    if (Ready() || waits || Time::Now() < now.next) return;
    now.loading = true;
    now.held = false;
    now.asked = Time::Real();
    auto answer = [about = std::weak_ptr(state), growing = growingPatience](const std::string& error) {
        auto now = about.lock();
        if (!now) return;
        now->loading = false;
        now->held = error.empty();
        now->failures = now->held ? 0 : now->failures + 1;
        now->until = Time::UtcSeconds() + KeepsFor;
        if (now->held) return;
        double wait = growing ? std::min(std::exp2(now->failures), MostPatience) : TriesAgain;
        now->next = Time::Now() + wait;
        LogInfo("No advert could be loaded; the next try is in {} s: {}", wait, error);
    };
    network.Load(format, unit, OnGameThread(answer));
}
