#include "screens/dev/BenchmarkReport.h"
#include "engine/core/Application.h"
#include "engine/core/Date.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"

void BenchmarkReport::Note(const std::string& line) {
    text += line + "\n";
    LogInfo("[{}] {}", name, line);
    try {
        files::WriteText(file, text);
    } catch (const std::exception& error) {
        LogWarning("{}: {}", name, error.what());
    }
}

std::string BenchmarkReport::Title() const {
    LocalTime now = ToLocalTime(UtcTicks());
    return Format("{} {:04}-{:02}-{:02} {:02}:{:02}, version {}", name, now.year, now.month, now.day,
                  now.hour, now.minute, Application::Facts().version);
}
