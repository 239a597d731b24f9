#pragma once
#include "Game.h"

#include "engine/audio/AudioClip.h"
#include "engine/tasks/Task.h"
#include <memory>
#include <string>

/// A piece of music. Its clip is long, so a worker loads it, and only when it is to play now or next.
struct VaelMusic {
    std::string name;
    float length = 0; ///< seconds

    static std::string PathOf(const std::string& name) { return "Vael/Music/" + name; }

    /// Loads the clip completely into memory, so that reading it never holds up a frame. Null if it is
    /// missing.
    static Task<std::shared_ptr<AudioClip>> Load(const std::string& name);
};
