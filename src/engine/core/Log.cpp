#include "engine/core/Log.h"

#include <algorithm>
#include <cstdio>
#include <mutex>
#include <unordered_set>

namespace engine {
namespace {

struct State {
    std::mutex lock;
    std::vector<LogCapture::Line> captured;
    std::unordered_set<std::string> once;
    int captures = 0;
    LogLevel least = LogLevel::Info;
};

State& Log() {
    static auto& state = *new State; // never destroyed: workers may still use it while the program exits
    return state;
}

} // namespace

void SetLeastLogLevel(LogLevel level) {
    std::lock_guard guard(Log().lock);
    Log().least = level;
}

void WriteLog(LogLevel level, std::string_view line) {
    State& log = Log();
    std::lock_guard guard(log.lock);
    if (log.captures > 0) {
        log.captured.push_back({level, std::string(line)});
        return;
    }
    if (level < log.least) return;
    const char* names[] = {"", "warning: ", "error: "};
    std::FILE* stream = level == LogLevel::Info ? stdout : stderr;
    std::fprintf(stream, "%s%.*s\n", names[int(level)], int(line.size()), line.data());
    std::fflush(stream);
}

bool LogErrorOnce(std::string_view line) {
    {
        std::lock_guard guard(Log().lock);
        if (!Log().once.emplace(line).second) return false;
    }
    WriteLog(LogLevel::Error, line);
    return true;
}

LogCapture::LogCapture() {
    std::lock_guard guard(Log().lock);
    if (Log().captures++ == 0) {
        Log().captured.clear();
        Log().once.clear();
    }
}

LogCapture::~LogCapture() {
    std::lock_guard guard(Log().lock);
    Log().captures--;
}

std::vector<LogCapture::Line> LogCapture::Lines() const {
    std::lock_guard guard(Log().lock);
    return Log().captured;
}

bool LogCapture::Contains(std::string_view text) const {
    auto lines = Lines();
    return std::any_of(lines.begin(), lines.end(),
                       [&](const Line& line) { return line.text.find(text) != std::string::npos; });
}

int LogCapture::Count(LogLevel level) const {
    auto lines = Lines();
    return int(
        std::count_if(lines.begin(), lines.end(), [&](const Line& line) { return line.level == level; }));
}

} // namespace engine
