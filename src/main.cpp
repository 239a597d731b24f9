#include "GameParts.h"
#include "engine/core/Log.h"
#include "engine/core/Profiler.h"
#include "engine/platform/Platform.h"
#include "screens/menus/VaelStudioIntro.h"
#include "services/session/VaelSession.h"
#include "services/settings/VaelGameSettings.h"

#include <cstdlib>
#include <exception>

int main(int count, char** arguments) {
    const char* trace = std::getenv("VAEL_TRACE"); // a file for the times of all that was done
    try {
        if (trace) engine::Profiler::Start();
        engine::Platform::FillFacts(count, arguments);
        engine::StartEngine(::GameParts(), {});
        VaelGameSettings::Boot();
        VaelStudioIntro::Play(VaelSession::MenuScene);
        engine::RunEngine();
        if (trace) engine::Profiler::Write(trace);
        engine::StopEngine();
        return 0;
    } catch (const std::exception& error) {
        engine::LogError("The game can't go on: {}", error.what());
        return 1;
    }
}
