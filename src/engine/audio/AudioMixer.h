#pragma once
#include <span>

namespace engine {

struct AudioTap;

/// Mixes all audio sources as the listener hears them. A sound device fetches the result on a thread of its
/// own. Without a device, each frame mixes as much sound as the frame is long, and tests can read what would
/// be heard.
class AudioMixer {
public:
    static constexpr int Rate = 48000;    ///< samples per second for each ear
    static constexpr int MostVoices = 64; ///< heard at once; the rest go on in silence

    static float Volume();
    static void SetVolume(float volume); ///< the master volume, 0 to 1
    static bool Paused();
    static void SetPaused(bool paused); ///< pauses all sources but those that set `ignoresPause`

    /// Fills `samples` with the next ones, left and right alternating. Called by the sound device or, without
    /// one, by `Step`.
    static void Render(std::span<float> samples);
    /// The samples of the last frame, if there is no device.
    static std::span<const float> LastFrame();

    /// Makes every frame call `Step`, and lets `Resources` read .wav files.
    static void Start();
    // For other parts of the engine, and for tests
    /// Passes this frame's changes to the mixing, and finds out which sounds have ended. Without a device,
    /// mixes the frame as well.
    static void Step();
    static void ReadTap(const AudioTap& tap, std::span<float> samples); ///< copies the tap's newest samples
    /// While true, a device calls `Render`, and frames don't.
    static void SetDevicePlays(bool plays);
    static void Reset();
};

} // namespace engine
