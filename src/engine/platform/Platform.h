#pragma once
#include <string>
#include <string_view>

namespace engine {

/// The machine and its desktop: devices, sound output, clipboard, browser. Everything also answers sensibly
/// when nothing of that was started, as in tests.
class Platform {
public:
    /// Fills `Application::Facts` from the command line and the machine: folders, language, processor,
    /// memory.
    static void FillFacts(int argumentCount, char** arguments);

    /// Starts keyboard, mouse, pads and touch for the game's window, and feeds them into the frame.
    static void StartDevices();
    /// Opens the system's sound output. Without one, or when it is lost, the game plays on in silence and
    /// tries again.
    static void StartSound();
    static void Stop();

    static std::string Clipboard();
    static void SetClipboard(const std::string& text);

    /// Opens a web or mail address in the player's browser. False for anything else, and when there is no
    /// browser.
    static bool OpenAddress(const std::string& address);

    /// A network besides this machine's own is up.
    static bool NetworkReachable();
    static void KeepScreenOn(bool on);
};

} // namespace engine
