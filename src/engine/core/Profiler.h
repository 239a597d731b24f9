#pragma once
#include <atomic>
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

/// Records how long named stretches of the program's work take, on all threads. `Write` saves them in a
/// format that the trace viewers of browsers open. While nothing is recorded, a stretch costs next to
/// nothing.
class Profiler {
public:
    /// One stretch; times are in nanoseconds. In a recording, it comes after the stretches within it.
    struct Stretch {
        const char* name;
        int thread;
        int64_t begin, end;
        int64_t worked; ///< processor time that the thread itself used
    };

    static bool Recording() { return recording.load(std::memory_order_relaxed); }
    static void Start();
    /// Ends the recording, and returns it.
    static std::vector<Stretch> Take();
    /// Ends the recording and writes it as JSON. Throws when the file can't be written.
    static void Write(const std::string& file);

private:
    friend class ProfileScope;
    /// Records a stretch that ends now, and sets `begin` and `worked` to the start of the next one.
    static void Add(const char* name, int64_t& begin, int64_t& worked);
    static int64_t Now();
    static int64_t Worked();
    static std::atomic<bool> recording;
};

/// Records the time from here to the end of the scope. The name must live as long as the program.
class ProfileScope {
public:
    explicit ProfileScope(const char* name)
        : name(name), begin(Profiler::Recording() ? Profiler::Now() : 0),
          worked(begin != 0 ? Profiler::Worked() : 0) {}
    ~ProfileScope() { End(); }
    /// Ends the stretch, and begins the next one at the same moment, which saves reading the clock again.
    void Next(const char* nextName) {
        End();
        name = nextName;
    }
    ProfileScope(const ProfileScope&) = delete;

private:
    void End() {
        if (begin != 0) Profiler::Add(name, begin, worked);
    }
    const char* name;
    int64_t begin, worked;
};

} // namespace engine
