#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"
#include "services/audio/VaelAudioLibrary.h"
#include <optional>

namespace engine {
class AudioSource;
}

/// Plays single clips, flat or at a place in the world, on a few sources that are used again and again.
class VaelOneShot {
public:
    static constexpr int MaxSources = 12;

    /// The game's sounds; none while there are none.
    static std::shared_ptr<VaelAudioLibrary> Library();

    /// Plays a clip once, unless the game is paused. With a place it is heard from there, up to `distance`
    /// metres. When all sources are busy, the oldest sound ends.
    static void Play(const std::shared_ptr<AudioClip>& clip, std::optional<DVec3> at, float volume,
                     float pitch = 1, float distance = 40);

    /// Sets a source up to be heard from its object's place, up to so many metres.
    static void Configure(AudioSource& source, float volume, float distance);

    /// Lets a source's clip sound or not, again and again. It begins anywhere in it: two of a kind that start
    /// together would sound as one, and twice as loud.
    static void Hum(AudioSource& source, bool on);

    static void ResetState();
};
