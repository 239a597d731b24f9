#include "GameParts.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Profiler.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Window.h"
#include "screens/menus/StartSign.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <exception>

/// Without a graphics card the processor fills every pixel, so there must be few of them.
static void DrawLess() {
    constexpr float Pixels = 930'000; // a window of 1280 x 720 in full
    engine::GraphicsSettings plain = engine::GraphicsSettings::Plain();
    engine::Vec2 window(engine::Window::Size());
    plain.renderScale = std::min(std::sqrt(Pixels / (window.x * window.y)), 1.0f);
    plain.antiAliasing = engine::AntiAliasing::Fast;
    engine::SetGraphicsSettings(plain);
}

static constexpr const char* Help = R"(Clean the dust off a whole moon, alone or with friends.

  --help    shows this text
  --notes   writes notes for engineers to the terminal, also of what isn't built yet
)";

int main(int count, char** arguments) {
    const char* trace = std::getenv("VAEL_TRACE"); // a file for the times of all that was done
    try {
        if (trace) engine::Profiler::Start();
        engine::Platform::FillFacts(count, arguments);
        if (engine::Application::HasArgument("--help") || engine::Application::HasArgument("-h")) {
            std::printf("%s %s\n%s", engine::Application::Facts().product.c_str(),
                        engine::Application::Facts().version.c_str(), Help);
            return 0;
        }
        if (!engine::Application::HasArgument("--notes")) engine::SetLeastLogLevel(engine::LogLevel::Warning);
        engine::StartEngine(::GameParts(), {});
        if (engine::Graphics::Software()) DrawLess();
        StartSign::Show("VaelPrototype");
        engine::RunEngine();
        if (trace) engine::Profiler::Write(trace);
        engine::StopEngine();
        return 0;
    } catch (const std::exception& error) {
        engine::LogError("The game can't go on: {}", error.what());
        return 1;
    }
}
