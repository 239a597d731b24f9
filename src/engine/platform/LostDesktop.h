#pragma once

namespace engine {

/// The desktop may end before the game: its player logs out, or it crashes. X11 then ends the process at
/// once, in the middle of a frame; other desktops only ask it to quit. A terminal that goes with it, or is
/// closed, would end the game that was started there.
class LostDesktop {
public:
    /// Calls `leave` before that, on the main thread: nothing can be drawn any more.
    static void Expect(void (*leave)());
};

} // namespace engine
