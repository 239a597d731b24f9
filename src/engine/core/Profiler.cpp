#include "engine/core/Profiler.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"

#include <chrono>
#include <ctime>
#include <mutex>
#include <utility>

namespace engine {

constinit std::atomic<bool> Profiler::recording = false;

namespace {

constexpr size_t MostStretches = 4'000'000; // about 160 MB; further ones aren't recorded

struct State {
    std::mutex lock;
    std::vector<Profiler::Stretch> stretches;
};
State& Get() {
    static auto* state = new State;
    return *state;
}

int ThreadNumber() {
    static std::atomic<int> last = 0;
    thread_local int number = ++last;
    return number;
}

} // namespace

int64_t Profiler::Now() {
    return std::chrono::duration_cast<std::chrono::nanoseconds>(
               std::chrono::steady_clock::now().time_since_epoch())
        .count();
}

int64_t Profiler::Worked() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return int64_t(time.tv_sec) * 1'000'000'000 + time.tv_nsec;
}

void Profiler::Start() {
    std::lock_guard guard(Get().lock);
    Get().stretches.clear();
    recording = true;
}

void Profiler::Add(const char* name, int64_t& begin, int64_t& worked) {
    int64_t workedBefore = std::exchange(worked, Worked()), from = std::exchange(begin, Now());
    int thread = ThreadNumber();
    std::lock_guard guard(Get().lock);
    if (Get().stretches.size() < MostStretches)
        Get().stretches.push_back({name, thread, from, begin, worked - workedBefore});
}

std::vector<Profiler::Stretch> Profiler::Take() {
    recording = false;
    std::lock_guard guard(Get().lock);
    return std::exchange(Get().stretches, {});
}

void Profiler::Write(const std::string& file) {
    std::string text = "[";
    for (const Stretch& s : Take()) {
        text += Format("{}{{\"name\":\"{}\",\"ph\":\"X\",\"pid\":1,\"tid\":{},\"ts\":{:.3f},\"dur\":{:.3f},"
                       "\"tdur\":{:.3f}}}",
                       text.size() > 1 ? ",\n" : "", s.name, s.thread, double(s.begin) / 1000,
                       double(s.end - s.begin) / 1000, double(s.worked) / 1000);
    }
    files::WriteText(file, text + "]\n");
}

} // namespace engine
