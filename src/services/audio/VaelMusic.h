#pragma once
#include "Game.h"

#include "engine/audio/AudioClip.h"
#include "engine/tasks/Task.h"
#include <memory>
#include <string>

/// A piece of music that can be had. Its clip is long: it comes by a worker, and only when it is to be
/// played.
struct VaelMusic {
    std::string name;
    float length = 0; ///< seconds

    static std::string PathOf(const std::string& name) { return "Vael/Music/" + name; }

    /// The clip, with all of it in memory: reading it never holds up a frame. None when it is missing.
    static Task<std::shared_ptr<AudioClip>> Load(const std::string& name);
};
