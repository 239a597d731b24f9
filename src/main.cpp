#include "GameParts.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Profiler.h"
#include "engine/platform/Platform.h"
#include "play/audio/speech/VaelSpeech.h"
#include "play/crew/VaelCrewSession.h"
#include "screens/crew/VaelCrewFeed.h"
#include "screens/crew/VaelCrewNameTags.h"
#include "screens/crew/VaelTalk.h"
#include "screens/dev/VaelBenchmarkRun.h"
#include "screens/menus/VaelStudioIntro.h"
#include "screens/mobile/VaelSplashLoading.h"
#include "screens/vehicles/VaelVehicleOwnerTags.h"
#include "services/crew/VaelOnline.h"
#include "services/session/CommandLine.h"
#include "services/session/VaelBuildInfo.h"
#include "services/session/VaelSession.h"
#include "services/settings/VaelGameSettings.h"
#include "services/text/DiskTrouble.h"
#include "world/save/VaelProgressStore.h"

#include <cstdio>
#include <cstdlib>
#include <exception>

int main(int count, char** arguments) {
    const char* trace = std::getenv("VAEL_TRACE"); // path of a file to which timings are written
    try {
        if (trace) engine::Profiler::Start();
        engine::Platform::FillFacts(count, arguments);
        if (engine::Application::HasArgument("--help") || engine::Application::HasArgument("-h")) {
            std::printf("%s %s\n%s", engine::Application::Facts().product.c_str(),
                        VaelBuildInfo::Label().c_str(), CommandLine::Help().c_str());
            return 0;
        }
        if (std::string mistake = CommandLine::Mistake(); !mistake.empty()) {
            engine::LogError("{}", mistake);
            return 2;
        }
        if (!engine::Application::HasArgument("--notes")) engine::SetLeastLogLevel(engine::LogLevel::Warning);
        if (engine::Application::HasArgument("--mobile"))
            engine::Application::Facts().edition = engine::Edition::Mobile;
        // Finishes writing saves even if the desktop session ends and takes the game with it.
        std::at_quick_exit(VaelProgressStore::FinishAll);
        engine::StartEngine(::GameParts(), {});
        if (!VaelBenchmarkRun::Requested()) VaelOnline::GoOnline();
        VaelCrewSession::Create();
        VaelCrewNameTags::Create();
        VaelVehicleOwnerTags::Create();
        VaelCrewFeed::Create();
        VaelTalk::Create();
        VaelSpeech::Create();
        VaelGameSettings::Boot();
        if (engine::Application::Mobile())
            VaelSplashLoading::Play(VaelSession::MenuScene);
        else
            VaelStudioIntro::Play(VaelSession::MenuScene);
        engine::RunEngine();
        if (trace) engine::Profiler::Write(trace);
        engine::StopEngine();
        VaelProgressStore::FinishAll(); // a slow disk may still be writing the last save
        return 0;
    } catch (const std::exception& error) {
        engine::LogError("The game can't continue: {}", error.what());
        if (auto* refused = dynamic_cast<const engine::FileError*>(&error))
            engine::Platform::ShowError(DiskTrouble(*refused));
        return 1;
    }
}
