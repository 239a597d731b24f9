#pragma once

namespace engine {

/// The system's sound output, which draws from `AudioMixer` on a thread of its own. Without one, or after it
/// is lost, the game plays on in silence, and sounds again as soon as a device appears.
class SoundDevice {
public:
    static void Start();
    static void Stop();

    // Notices from the system.
    static void Appeared();
    static void Disappeared(unsigned device);

    /// Call it in every frame. Nothing announces that a sound server runs again, so this looks for one.
    static void Follow();
};

} // namespace engine
