#pragma once
#include <string>

namespace engine {

/// The machine and its desktop. Everything also answers sensibly without a window, as in tests.
class Platform {
public:
    /// Fills `Application::Facts` with the command line and what the machine is: language, model, processor,
    /// memory.
    static void FillFacts(int argumentCount, char** arguments);

    static std::string Clipboard();
    static void SetClipboard(const std::string& text);

    /// What is printed on the key where an English keyboard has this capital, as keys count by their place.
    /// The same letter if that key has none, or not a Latin one.
    static char PrintedLetter(char english);

    /// Opens a web or mail address in the player's browser. False for anything else, and when there is no
    /// browser. Without a window it only says so in the log.
    static bool OpenAddress(const std::string& address);

    /// A sentence in a small window of the desktop's own, for a game that can't start. Waits until it is
    /// closed.
    static void ShowError(const std::string& sentence);
};

} // namespace engine
