#pragma once
#include <span>

namespace engine {

struct AudioTap;

/// Adds up all audio sources as heard by the listener. A sound device draws its samples on a thread of its
/// own; without one the frame's clock does, so sounds last as long on every machine, and tests can read what
/// would be heard.
class AudioMixer {
public:
    static constexpr int Rate = 48000;    ///< samples a second in each ear
    static constexpr int MostVoices = 64; ///< heard at once; the rest go on in silence

    static float Volume();
    static void SetVolume(float volume); ///< of everything, 0 to 1
    static bool Paused();
    static void SetPaused(bool paused); ///< all but sources that ignore it

    /// The next samples, left and right in turns. For the sound device, and for tests that have none.
    static void Render(std::span<float> samples);
    /// Without a device: what was heard in the last frame.
    static std::span<const float> LastFrame();

    /// Makes sound a part of every frame, and .wav files known to `Resources`.
    static void Start();
    // For the frame loop and the platform.
    /// Hands what changed in this frame to the mixing, and takes back what has ended.
    static void Step();
    static void ReadTap(const AudioTap& tap, std::span<float> samples); ///< its newest samples
    /// While true, a device calls `Render`, and frames don't.
    static void SetDevicePlays(bool plays);
    static void Reset();
};

} // namespace engine
