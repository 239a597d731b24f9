#pragma once
#include <fmt/core.h>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class LogLevel { Info, Warning, Error };

/// Lines below this level aren't written, but tests can still capture them. `Info` at first.
void SetLeastLogLevel(LogLevel level);

/// Writes one line to the terminal, or to the `LogCapture` of a test. Any thread may call it.
void WriteLog(LogLevel level, std::string_view line);

template <class... A> std::string Format(fmt::format_string<A...> text, A&&... values) {
    return fmt::vformat(text, fmt::make_format_args(values...));
}
template <class... A> void LogInfo(fmt::format_string<A...> text, A&&... values) {
    WriteLog(LogLevel::Info, fmt::vformat(text, fmt::make_format_args(values...)));
}
template <class... A> void LogWarning(fmt::format_string<A...> text, A&&... values) {
    WriteLog(LogLevel::Warning, fmt::vformat(text, fmt::make_format_args(values...)));
}
template <class... A> void LogError(fmt::format_string<A...> text, A&&... values) {
    WriteLog(LogLevel::Error, fmt::vformat(text, fmt::make_format_args(values...)));
}

/// For errors that may repeat every frame: logs each text only once. Returns whether it was logged.
bool LogErrorOnce(std::string_view line);

/// For tests: as long as it exists, log lines are kept here instead of being written.
class LogCapture {
public:
    LogCapture();
    ~LogCapture();
    LogCapture(const LogCapture&) = delete;

    struct Line {
        LogLevel level;
        std::string text;
    };
    std::vector<Line> Lines() const;
    bool Contains(std::string_view text) const;
    int Count(LogLevel level) const;
};

} // namespace engine
