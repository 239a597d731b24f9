#pragma once

namespace engine {

/// Plays the output of `AudioMixer` on the system's sound device, on a thread of its own. Without a device,
/// or after it is lost, the game continues in silence until a device appears.
class SoundDevice {
public:
    static void Start();
    static void Stop();

    // `Devices` calls these when the system reports a change.
    static void Appeared();
    static void Disappeared(unsigned device);

    /// Call it in every frame. After a sound server has stopped, this looks for it again every few seconds,
    /// because the system doesn't report its restart. It gives up on a server that hangs.
    static void Follow();
};

} // namespace engine
