#pragma once
#include "engine/core/Event.h"
#include <functional>
#include <string>
#include <vector>

namespace engine {

enum class Edition { Desktop, Mobile };

/// Facts about this program and machine, and the way out of it. Set once at start; tests set what they need.
struct ApplicationFacts {
    std::string company = "Halvane";
    std::string product = "Halvane";
    std::string version = "0.1";
    Edition edition = Edition::Desktop;
    std::vector<std::string> arguments;
    std::string systemLanguage = "en"; ///< as "de" or "zh-TW"
    /// Where the game keeps saves and preferences; tests set one of their own.
    std::string dataFolder;
    std::string cacheFolder;
    std::string assetFolder;
    std::string processorName, graphicsName, graphicsInterface;
    int processorCount = 1, systemMemoryMegabytes = 0, videoMemoryMegabytes = 0;
};

class Application {
public:
    static ApplicationFacts& Facts();
    /// Where the program's own file lies.
    static const std::string& ProgramFolder();
    /// Sets the asset folder, unless it is set: "assets" beside the program or above it.
    static void FindAssets();
    static bool Mobile() { return Facts().edition == Edition::Mobile; }

    /// The value that follows an option on the command line; none when the option is missing or last.
    static const std::string* Argument(std::string_view option);
    static bool HasArgument(std::string_view option);

    /// Asks every quit handler; the program ends after this frame when none refuses.
    static void Quit();
    static bool Quitting();
    /// True = may quit. Handlers that refuse usually save first and ask again.
    static EventToken AddQuitHandler(std::function<bool()> mayQuit);
    static void RemoveQuitHandler(EventToken token);
    static Event<>& QuittingNow(); ///< the last call before everything is torn down

    static bool Focused();
    static void SetFocused(bool focused); ///< for the platform and for tests
    static Event<bool>& FocusChanged();
    static Event<bool>& Paused(); ///< the system put the program to sleep, or woke it

    /// Forgets all handlers and the wish to quit, and gives the game the focus. The facts stay.
    static void Reset();
};

} // namespace engine
