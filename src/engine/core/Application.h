#pragma once
#include "engine/core/Event.h"
#include <functional>
#include <string>
#include <vector>

namespace engine {

enum class Edition { Desktop, Mobile };

/// Facts about this program and the computer that it runs on, set at the start. Tests change some of them.
struct ApplicationFacts {
    std::string company = "Halvane";
    std::string product = "Halvane";
    std::string version = "0.1";
    Edition edition = Edition::Desktop;
    std::vector<std::string> arguments;
    std::string systemLanguage = "en"; ///< such as "de" or "zh-TW"
    /// Where the game keeps saves and preferences; tests set one of their own.
    std::string dataFolder;
    std::string trashFolder; ///< the desktop's wastebasket; tests have none
    std::string cacheFolder;
    std::string assetFolder;
    std::string processorName, graphicsName, graphicsInterface;
    int processorCount = 1, systemMemoryMegabytes = 0, videoMemoryMegabytes = 0;
};

class Application {
public:
    static ApplicationFacts& Facts();
    /// The folder that holds the program's executable file.
    static const std::string& ProgramFolder();
    /// Sets the asset folder to the nearest one named "assets", beside the program or in a folder above it.
    /// Does nothing if it is already set.
    static void FindAssets();
    static bool Mobile() { return Facts().edition == Edition::Mobile; }

    /// The value that follows an option on the command line; null if the option is missing or last.
    static const std::string* Argument(std::string_view option);
    static bool HasArgument(std::string_view option);

    /// Calls the quit handlers. If none refuses, the program ends after this frame.
    static void Quit();
    static bool Quitting();
    /// The handler returns whether the program may quit. If it refuses in order to save first, it must see to
    /// it that `Quit` is called again.
    static EventToken AddQuitHandler(std::function<bool()> mayQuit);
    static void RemoveQuitHandler(EventToken token);
    static Event<>& QuittingNow(); ///< raised at the end of the program, before the last scenes are unloaded

    static bool Focused();
    static void SetFocused(bool focused); ///< called when the window gains or loses the keyboard focus
    static Event<bool>& FocusChanged();
    static Event<bool>& Paused(); ///< true when the system suspends the program, false when it resumes

    /// Removes all handlers, withdraws `Quit`, and marks the program as focused. The facts stay.
    static void Reset();
};

} // namespace engine
