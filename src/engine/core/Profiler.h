#pragma once
#include <atomic>
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

/// Records how long named stretches of the program take, on all threads, for a file that trace viewers of
/// browsers open. While it doesn't record, a stretch costs a look at one flag.
class Profiler {
public:
    /// One stretch, in nanoseconds. It comes after those within it.
    struct Stretch {
        const char* name;
        int thread;
        int64_t begin, end;
        int64_t worked; ///< of it the thread's own work, whatever else the machine did meanwhile
    };

    static bool Recording() { return recording.load(std::memory_order_relaxed); }
    static void Start();
    /// Ends the recording.
    static std::vector<Stretch> Take();
    /// Ends the recording and writes it as JSON. Throws when the file can't be written.
    static void Write(const std::string& file);

private:
    friend class ProfileScope;
    /// Notes a stretch until now; its beginnings become this moment.
    static void Add(const char* name, int64_t& begin, int64_t& worked);
    static int64_t Now();
    static int64_t Worked();
    static std::atomic<bool> recording;
};

/// A stretch of time, from here to the end of the scope. The name must live as long as the program.
class ProfileScope {
public:
    explicit ProfileScope(const char* name)
        : name(name), begin(Profiler::Recording() ? Profiler::Now() : 0),
          worked(begin != 0 ? Profiler::Worked() : 0) {}
    ~ProfileScope() { End(); }
    /// Ends the stretch, and begins the next one at the same moment: one look at the clock fewer.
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
