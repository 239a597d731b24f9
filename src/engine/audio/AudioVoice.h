#pragma once
#include "engine/audio/AudioClip.h"

namespace engine {

/// How a voice is to sound from now on.
struct AudioOrders {
    float left = 0, right = 0; ///< loudness in each ear
    float pitch = 1;
    bool loop = false, paused = false;
    bool mono = false; ///< both channels become one before the ears are weighted
    bool ending = false;
};

/// One playing of one clip: what the main thread and the mixing exchange once a frame. Used by this folder
/// only.
struct AudioVoice {
    std::shared_ptr<const AudioClip> clip;

    // The main thread's side
    AudioOrders wanted;
    float scale = 1; ///< of a shot
    int priority = 0;
    double seenFrame = 0; ///< where it was at the last exchange
    bool begun = false, ended = false;

    // The mixing's side
    AudioOrders orders;
    double frame = 0; ///< where it plays
    float left = 0, right = 0;
    bool started = false, over = false;
};

} // namespace engine
