#pragma once

namespace engine {

/// Passes keyboard, mouse, gamepads and touch screen on to `Input`, makes the system's cursor follow
/// `Cursor`, and reports the window's focus and requests to quit to `Application`. Needs an open window.
class Devices {
public:
    static void Start();
    static void Stop();
    /// Handles everything that has happened since the last call. `Start` makes each frame call it.
    static void Pump();
};

} // namespace engine
