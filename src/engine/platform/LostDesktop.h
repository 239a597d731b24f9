#pragma once

namespace engine {

/// Ends the game properly when the desktop ends before it, because the player logs out or the desktop
/// crashes. X11 would end the process at once, in the middle of a frame; on Wayland, SDL asks the game to
/// quit. Closing the terminal in which the game was started also makes it quit.
class LostDesktop {
public:
    /// `leave` is called on the main thread once X11 has lost the desktop. By then, nothing can be drawn any
    /// more.
    static void Expect(void (*leave)());
};

} // namespace engine
