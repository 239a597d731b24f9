#include "play/capsules/flight/VaelCrewCanisterFlight.h"
#include "engine/core/Time.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldCapsules.h"

namespace {

// Seconds: how late a flight is shown, how long it goes on without a message, and how far it is continued
// beyond the last sample.
constexpr double Behind = 0.1, Silence = 1, LongestGuess = 0.12;
constexpr size_t MostSamples = 64;

} // namespace

void VaelCrewCanisterFlight::Follow(VaelWorld& flightWorld, CapsuleId capsule) {
    world = flightWorld;
    id = capsule;
}

void VaelCrewCanisterFlight::Add(const CapsuleFlight& sample) {
    heard = Time::Real();
    delay = std::min(delay, heard - sample.sent);
    auto later = std::ranges::lower_bound(samples, sample.sent, {}, &CapsuleFlight::sent);
    if (later != samples.end() && later->sent == sample.sent) return; // it came twice
    samples.insert(later, sample);
    if (samples.size() > MostSamples) samples.pop_front();
    Place();
}

void VaelCrewCanisterFlight::Update() {
    const VaelDroppedCanister* capsule = world ? world->capsules.Find(id) : nullptr;
    bool flies = capsule && world->capsules.IsCapsuleFlying(id) && Time::Real() < heard + Silence;
    if (!flies) return Object().Destroy();
    if (auto* view = Object().Get<VaelDustCanisterView>()) view->ShowContents(*capsule);
    Place();
}

void VaelCrewCanisterFlight::Place() {
    double at = Time::Real() - delay - Behind;
    while (samples.size() > 2 && samples[1].sent <= at) samples.pop_front();
    const CapsuleFlight &from = samples.front(), &to = samples.size() > 1 ? samples[1] : from;
    float share = to.sent > from.sent ? float(Clamp01((at - from.sent) / (to.sent - from.sent))) : 1;
    Object().SetPose(DVec3(Between(from, to, at)), Slerp(from.rotation, to.rotation, share));
}

Vec3 VaelCrewCanisterFlight::Between(const CapsuleFlight& from, const CapsuleFlight& to, double at) {
    if (at <= from.sent) return from.position;
    if (at >= to.sent) return to.position + to.velocity * float(std::min(at - to.sent, LongestGuess));
    auto seconds = float(to.sent - from.sent);
    float t = float(at - from.sent) / seconds, t2 = t * t, t3 = t2 * t;
    float speeds = Length(from.velocity) * Length(to.velocity);
    if (Dot(from.velocity, to.velocity) < speeds / 2)
        return Lerp(from.position, to.position, t); // it bounced
    return from.position * (2 * t3 - 3 * t2 + 1) + from.velocity * (seconds * (t3 - 2 * t2 + t)) +
           to.position * (3 * t2 - 2 * t3) + to.velocity * (seconds * (t3 - t2));
}
