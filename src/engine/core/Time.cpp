#include "engine/core/Time.h"

#include <chrono>

namespace engine {
namespace {

using Steady = std::chrono::steady_clock;

struct Clocks {
    double game = 0, unscaled = 0, physics = 0;
    float delta = 0, unscaledDelta = 0, scale = 1;
    uint64_t frame = 0;
    bool inStep = false, test = false;
    double testReal = 0, testUtc = 0;
};
constinit Clocks clocks;

constexpr float Step = 0.02f;

int64_t Nanoseconds() {
    return std::chrono::duration_cast<std::chrono::nanoseconds>(Steady::now().time_since_epoch()).count();
}

int64_t ProcessStart() {
    static const int64_t start = Nanoseconds();
    return start;
}

} // namespace

double Time::Now() { return clocks.inStep ? clocks.physics : clocks.game; }
float Time::Delta() { return clocks.inStep ? Step : clocks.delta; }
double Time::Unscaled() { return clocks.unscaled; }
float Time::UnscaledDelta() { return clocks.unscaledDelta; }
uint64_t Time::Frame() { return clocks.frame; }
float Time::PhysicsDelta() { return Step; }
bool Time::InPhysicsStep() { return clocks.inStep; }
float Time::Scale() { return clocks.scale; }
void Time::SetScale(float scale) { clocks.scale = scale; }

double Time::Real() {
    if (clocks.test) return clocks.testReal;
    int64_t start = ProcessStart();
    return double(Nanoseconds() - start) * 1e-9;
}

double Time::UtcSeconds() {
    if (clocks.test) return clocks.testUtc;
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

void Time::UseTestClock(double real, double utc) {
    clocks.test = true;
    clocks.testReal = real;
    clocks.testUtc = utc;
}

void Time::BeginFrame(double seconds) {
    clocks.frame++;
    clocks.unscaledDelta = float(seconds);
    clocks.delta = float(seconds * clocks.scale);
    clocks.unscaled += seconds;
    clocks.game += seconds * clocks.scale;
    clocks.testReal += seconds;
    clocks.testUtc += seconds;
}

void Time::SetPhysicsTime(double now) { clocks.physics = now; }

void Time::BeginPhysicsStep() {
    clocks.inStep = true;
    clocks.physics += Step;
}

void Time::EndPhysicsStep() { clocks.inStep = false; }

void Time::Reset() { clocks = {}; }

void Stopwatch::Restart() { start = Nanoseconds(); }
double Stopwatch::Milliseconds() const { return double(Nanoseconds() - start) * 1e-6; }

} // namespace engine
