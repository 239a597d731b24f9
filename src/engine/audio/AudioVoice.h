#pragma once
#include "engine/audio/AudioClip.h"
#include "engine/audio/Spectrum.h"

#include <array>

namespace engine {

constexpr float LowestPitch = 0.1f, HighestPitch = 3;

/// The latest samples of a source, for `AudioSource::ReadOutput`. They have the source's volume, but aren't
/// weakened by distance.
struct AudioTap {
    std::array<float, SpectrumSamples> samples{}; ///< a ring buffer, in which `next` is the oldest sample
    size_t next = 0;
};

/// How a voice is to sound from now on.
struct AudioOrders {
    float left = 0, right = 0; ///< loudness in each ear
    float pitch = 1;
    bool loop = false, paused = false;
    bool mono = false; ///< mixes both channels into one before `left` and `right` apply
    bool ending = false;
    float lowest = 0, highest = 0; ///< the lowest and highest hertz that pass; 0 is no limit
    float volume = 0;              ///< the source's volume, for the tap
    std::shared_ptr<AudioTap> tap;
};

/// One playback of a clip. The main thread and the mixing exchange its state in every frame. Only this folder
/// uses it.
struct AudioVoice {
    std::shared_ptr<const AudioClip> clip;

    // For the main thread
    AudioOrders wanted;
    float scale = 1, pitch = 1; ///< factors on the source's volume and pitch, for a shot
    int priority = 0;
    double seenFrame = 0; ///< `frame` at the last exchange
    bool begun = false, ended = false;

    // For the mixing
    AudioOrders orders;
    double frame = 0; ///< the position in the clip, in frames
    float left = 0, right = 0;
    bool started = false, over = false;
    std::array<std::array<float, 2>, 4> filters{}; ///< the state of both filters in both channels
};

} // namespace engine
