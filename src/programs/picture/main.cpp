// Plays a scene without a window and saves pictures of it.
#include "GameParts.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/gallery/Gallery.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/gallery/InterfaceGallery.h"
#include "play/audio/speech/VaelSpeech.h"
#include "play/crew/VaelCrewSession.h"
#include "programs/picture/Script.h"
#include "programs/picture/Steps.h"
#include "screens/crew/VaelCrewNameTags.h"
#include "screens/crew/VaelTalk.h"
#include "screens/vehicles/VaelVehicleOwnerTags.h"
#include "services/crew/VaelOnline.h"
#include "services/mobile/QX_RemoteConfigManager.h"
#include "services/settings/VaelGameSettings.h"
#include "services/settings/VaelGraphicsQuality.h"
#include "services/settings/VaelUserSettings.h"
#include "services/text/VaelLoc.h"
#include "ui/gallery/GlassGallery.h"
#include "ui/gallery/KitsGallery.h"
#include "ui/gallery/LessonGallery.h"
#include "ui/gallery/SurveyGallery.h"
#include "ui/gallery/ToolkitGallery.h"
#include "world/save/VaelProgressStore.h"

#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace {

constexpr const char* OptionsHelp =
    R"(If no step takes a picture or measures frames, a picture named after the scene is saved at the end.

Options:
  --size W H       size of the picture; default 1280 720
  --language CODE  language of the texts, such as "german"; default English
  --plain          the fastest settings, for software rendering
  --bare           without the display over the scene
  --quality LEVEL  a player's preset, 0 to 3
  --newcomer       plays the first shift with all its lessons, and a crew's contract; otherwise both are done
  --developer      adds a page of tools to the pause menu
  --mobile         the mobile edition, with controls for fingers
  --house-adverts  with --mobile: with its adverts
  --online         uses the network, for pictures of crews; frames take as long as they do for players
  --sound FILE.wav records the sound
  --data FOLDER    folder for saves; default an empty one that is deleted afterwards
)";

struct Options {
    std::string scene, sound, language{VaelLoc::English};
    EngineOptions engine{.sound = false, .offscreen = true, .width = 1280, .height = 720};
    bool plain = false, bare = false, help = false;
    int quality = -1;

    /// Reads the options, up to the first step.
    explicit Options(Script& script) {
        while (!script.Ended() && (scene.empty() || script.Coming().starts_with("--"))) {
            std::string word = script.Next();
            if (word == "--size") {
                engine.width = int(script.Number());
                engine.height = int(script.Number());
            } else if (word == "--plain") {
                plain = true;
            } else if (word == "--bare") {
                bare = true;
            } else if (word == "--newcomer") {
                script.newcomer = true;
            } else if (word == "--developer" || word == "--house-adverts") {
                Application::Facts().arguments.push_back(word);
            } else if (word == "--mobile") {
                Application::Facts().edition = Edition::Mobile;
            } else if (word == "--online") {
                script.online = true;
            } else if (word == "--language") {
                language = script.Next();
            } else if (word == "--quality") {
                quality = int(script.Number());
            } else if (word == "--sound") {
                sound = script.Next();
            } else if (word == "--data") {
                Application::Facts().dataFolder = script.Next();
            } else if (word == "--help") {
                help = true;
            } else if (word.starts_with("--")) {
                throw std::runtime_error("Unknown option " + word + ".");
            } else {
                scene = word;
            }
        }
    }
};

void PrintHelp() {
    fmt::print("picture SCENE [option ...] [step ...]\n\nSteps, carried out in the order given:\n");
    for (const auto& group : AllSteps()) {
        for (const Step& step : group) fmt::print("  {:<16} {}\n", step.usage, step.help);
        fmt::print("\n");
    }
    fmt::print("{}", OptionsHelp);
}

void StartGame(const Options& options, bool online) {
    StartEngine(::GameParts(), options.engine);
    RegisterGraphicsGallery();
    RegisterInterfaceGallery();
    RegisterToolkitGallery();
    RegisterGlassGallery();
    RegisterKitsGallery();
    RegisterSurveyGallery();
    RegisterLessonGallery();
    if (options.plain) SetGraphicsSettings(GraphicsSettings::Plain());
    if (options.bare) {
        Canvas::BeforeDrawing().Add([] {
            for (Canvas* canvas : FindAll<Canvas>())
                if (canvas->CoversScreen()) canvas->SetShown(false);
        });
    }
    if (options.quality >= 0) {
        VaelGraphicsQuality::ApplyPreset(VaelUserSettings::Current(), options.quality);
        VaelGameSettings::Apply();
        if (Graphics::Software()) { // even so, show what players with a graphics card see
            SetGraphicsSettings(VaelGameSettings::PictureFor(VaelUserSettings::Current()));
        }
    }
    if (online) {
        VaelOnline::GoOnline();
        VaelCrewSession::Create();
        VaelCrewNameTags::Create();
        VaelVehicleOwnerTags::Create();
        VaelTalk::Create();
        VaelSpeech::Create();
    }
    if (Application::Mobile()) QX_RemoteConfigManager::Fetch();
    VaelLoc::Choose(options.language);
}

void Play(Script& script, const Options& options) {
    Scenes::LoadNow(options.scene);
    if (Scenes::Active() != options.scene) throw std::runtime_error("The scene can't be shown.");
    if (script.Ended()) script.Frames(2);
    while (!script.Ended()) script.Step();
    if (!script.seen) script.Shot(options.scene.substr(options.scene.rfind('/') + 1) + ".png");
    if (!options.sound.empty()) {
        auto wav = script.heard.Wav();
        std::ofstream(options.sound, std::ios::binary)
            .write(reinterpret_cast<const char*>(wav.data()), std::streamsize(wav.size()));
    }
}

} // namespace

int main(int count, char** arguments) {
    std::filesystem::path ownData;
    int result = 0;
    try {
        Script::EndWhenTold(); // must come first, or SDL would handle the signals
        Script script{{arguments + std::min(count, 1), arguments + count}};
        Platform::FillFacts(1, arguments);
        Options options(script);
        if (options.help || options.scene.empty()) {
            PrintHelp();
            return options.help ? 0 : 2;
        }
        if (Application::Facts().dataFolder.empty()) {
            ownData = std::filesystem::temp_directory_path() / ("vael-picture-" + std::to_string(getpid()));
            Application::Facts().dataFolder = ownData;
        }
        StartGame(options, script.online);
        Play(script, options);
        StopEngine();
        VaelProgressStore::FinishAll();
    } catch (const std::exception& error) {
        LogError("{}", error.what());
        result = 1;
    }
    if (!ownData.empty()) std::filesystem::remove_all(ownData);
    return result;
}
