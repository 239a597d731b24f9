#include "GameParts.h"
#include "engine/core/Log.h"
#include "engine/core/Profiler.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/platform/Platform.h"
#include "menus/start/StartSign.h"

#include <cstdlib>
#include <exception>

int main(int count, char** arguments) {
    const char* trace = std::getenv("VAEL_TRACE"); // a file for the times of all that was done
    try {
        if (trace) engine::Profiler::Start();
        engine::Platform::FillFacts(count, arguments);
        engine::StartEngine(::GameParts(), {});
        if (engine::Graphics::Software()) engine::SetGraphicsSettings(engine::GraphicsSettings::Plain());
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
