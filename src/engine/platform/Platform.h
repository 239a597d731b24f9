#pragma once
#include <string>

namespace engine {

/// The player's computer and its desktop. Every function also works without a window, as in tests.
class Platform {
public:
    /// Fills `Application::Facts` with the command line and the computer's language, processor and memory.
    static void FillFacts(int argumentCount, char** arguments);

    static std::string Clipboard();
    static void SetClipboard(const std::string& text);

    /// Returns the letter, from A to Z, that is printed on the key where an English keyboard has the capital
    /// letter `english`. Returns `english` itself if that key has none of these letters, or without a window.
    static char PrintedLetter(char english);

    /// Asks the desktop to open a web or mail address. Returns false for any other address, or if the desktop
    /// can't be asked. Without a window, it only logs the address.
    static bool OpenAddress(const std::string& address);

    /// Shows an error in a message box of the desktop, for when the game can't show it itself. Returns once
    /// the player has closed the box.
    static void ShowError(const std::string& sentence);
};

} // namespace engine
