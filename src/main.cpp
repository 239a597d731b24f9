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
#include "services/session/VaelBuildInfo.h"
#include "services/session/VaelSession.h"
#include "services/settings/VaelGameSettings.h"
#include "services/text/DiskTrouble.h"
#include "world/save/VaelProgressStore.h"

#include <cstdio>
#include <cstdlib>
#include <exception>

static constexpr const char* Help = R"(Clean the dust off a whole moon, alone or with friends.

  --help    shows this text
  --name NAME
            sets the name that your friends see; the game remembers it
  --join CODE
            joins a friend's crew
  --service "ADDRESS:PORT KEY"
            plays with friends anywhere: crew-service prints this option. Without it, you can only play with
            friends on the same network
  --free-mouse
            for virtual machines and remote desktops, if the view spins or doesn't turn: it then follows the
            pointer, and keeps turning near the window's edges. Always on in WSL
  --notes   prints notes for engineers in the terminal
  --mobile  starts the edition for phones in a window: use a touch screen, or the mouse as one finger
  --house-adverts
            with --mobile: asks for consent, then shows adverts of our own and logs events in "events.log"
  --developer
            R returns to the nearest station, F4 flies, and the pause menu has a page of tools: money,
            hour of the day, clean sections, saving
  -vaelbench FOLDER
            measures how fast the world saved there is drawn at each preset, and writes "vaelbench.txt"
            into that folder
)";

int main(int count, char** arguments) {
    const char* trace = std::getenv("VAEL_TRACE"); // path of a file to which timings are written
    try {
        if (trace) engine::Profiler::Start();
        engine::Platform::FillFacts(count, arguments);
        if (engine::Application::HasArgument("--help") || engine::Application::HasArgument("-h")) {
            std::printf("%s %s\n%s", engine::Application::Facts().product.c_str(),
                        VaelBuildInfo::Label().c_str(), Help);
            return 0;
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
