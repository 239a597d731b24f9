#pragma once
#include <atomic>
#include <cstdint>
#include <string>

namespace engine {

/// Records how long named stretches of the program take, on all threads, for a file that trace viewers of
/// browsers open. While it doesn't record, a stretch costs a look at one flag.
class Profiler {
public:
    static bool Recording() { return recording.load(std::memory_order_relaxed); }
    static void Start();
    /// Ends the recording and writes it as JSON. Throws when the file can't be written.
    static void Write(const std::string& file);

private:
    friend class ProfileScope;
    static void Add(const char* name, int64_t begin);
    static int64_t Now();
    static std::atomic<bool> recording;
};

/// A stretch of time, from here to the end of the scope. The name must live as long as the program.
class ProfileScope {
public:
    explicit ProfileScope(const char* name)
        : name(name), begin(Profiler::Recording() ? Profiler::Now() : 0) {}
    ~ProfileScope() {
        if (begin != 0) Profiler::Add(name, begin);
    }
    ProfileScope(const ProfileScope&) = delete;

private:
    const char* name;
    int64_t begin;
};

} // namespace engine
