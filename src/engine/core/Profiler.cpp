#include "engine/core/Profiler.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"

#include <chrono>
#include <mutex>
#include <vector>

namespace engine {

constinit std::atomic<bool> Profiler::recording = false;

namespace {

constexpr size_t MostStretches = 4'000'000; // about 100 MB; later ones are left out

struct Stretch {
    const char* name;
    int thread;
    int64_t begin, end; // nanoseconds
};
struct State {
    std::mutex lock;
    std::vector<Stretch> stretches;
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

void Profiler::Start() {
    std::lock_guard guard(Get().lock);
    Get().stretches.clear();
    recording = true;
}

void Profiler::Add(const char* name, int64_t begin) {
    int64_t end = Now();
    int thread = ThreadNumber();
    std::lock_guard guard(Get().lock);
    if (Get().stretches.size() < MostStretches) Get().stretches.push_back({name, thread, begin, end});
}

void Profiler::Write(const std::string& file) {
    recording = false;
    std::string text = "[";
    {
        std::lock_guard guard(Get().lock);
        for (const Stretch& s : Get().stretches) {
            text +=
                Format("{}{{\"name\":\"{}\",\"ph\":\"X\",\"pid\":1,\"tid\":{},\"ts\":{:.3f},\"dur\":{:.3f}}}",
                       text.size() > 1 ? ",\n" : "", s.name, s.thread, double(s.begin) / 1000,
                       double(s.end - s.begin) / 1000);
        }
        Get().stretches.clear();
    }
    files::WriteText(file, text + "]\n");
}

} // namespace engine
