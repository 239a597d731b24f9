#pragma once

namespace engine {

/// Feeds the window's keyboard, mouse, pads and touch screen into `Input`, makes the system's cursor follow
/// `Cursor`, and tells `Application` of the focus and of requests to quit. Needs an open window.
class Devices {
public:
    static void Start();
    static void Stop();
    /// Takes what happened since the last call. Every frame does it.
    static void Pump();
};

} // namespace engine
