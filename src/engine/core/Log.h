#pragma once
#include <fmt/core.h>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class LogLevel { Info, Warning, Error };

/// Lines below this level aren't written; tests capture them all the same. At first `Info`.
void SetLeastLogLevel(LogLevel level);

/// Writes one line of any thread to the terminal, or to the test that captures lines.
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

/// Errors that repeat every frame are written once: true for a text that wasn't logged before.
bool LogErrorOnce(std::string_view line);

/// While it lives, lines are kept here instead of being written.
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
