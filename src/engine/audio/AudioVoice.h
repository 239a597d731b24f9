#pragma once
#include "engine/audio/AudioClip.h"
#include "engine/audio/Spectrum.h"

#include <array>

namespace engine {

constexpr float LowestPitch = 0.1f, HighestPitch = 3;

/// The last samples of a source that somebody analyses, at the source's volume but without the loss of
/// distance.
struct AudioTap {
    std::array<float, SpectrumSamples> samples{}; ///< a ring; `next` is the oldest one
    size_t next = 0;
};

/// How a voice is to sound from now on.
struct AudioOrders {
    float left = 0, right = 0; ///< loudness in each ear
    float pitch = 1;
    bool loop = false, paused = false;
    bool mono = false; ///< both channels become one before the ears are weighted
    bool ending = false;
    float lowest = 0, highest = 0; ///< hertz that pass; 0 is no limit
    float volume = 0;              ///< for the tap
    std::shared_ptr<AudioTap> tap;
};

/// One playing of one clip: what the main thread and the mixing exchange once a frame. Used by this folder
/// only.
struct AudioVoice {
    std::shared_ptr<const AudioClip> clip;

    // The main thread's side
    AudioOrders wanted;
    float scale = 1, pitch = 1; ///< of a shot, times the source's
    int priority = 0;
    double seenFrame = 0; ///< where it was at the last exchange
    bool begun = false, ended = false;

    // The mixing's side
    AudioOrders orders;
    double frame = 0; ///< where it plays
    float left = 0, right = 0;
    bool started = false, over = false;
    std::array<std::array<float, 2>, 4> filters{}; ///< what each filter of each channel remembers
};

} // namespace engine
