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

    /// The game's sounds; none while no library is registered.
    static std::shared_ptr<VaelAudioLibrary> Library();

    /// Plays a clip once, unless the game is paused. With a place, it is heard from there, up to `distance`
    /// metres away. When all sources are busy, the oldest sound ends.
    static void Play(const std::shared_ptr<AudioClip>& clip, std::optional<DVec3> at, float volume,
                     float pitch = 1, float distance = 40);

    /// Makes a source heard from its object's place, up to `distance` metres away.
    static void Configure(AudioSource& source, float volume, float distance);

    /// Switches a source's repeating clip on or off. It starts at a random point: two of a kind that start
    /// together would sound like one, twice as loud.
    static void Hum(AudioSource& source, bool on);

    static void ResetState();
};
