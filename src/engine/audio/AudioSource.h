#pragma once
#include "engine/audio/AudioClip.h"
#include "engine/scene/SceneObject.h"

#include <memory>
#include <span>
#include <vector>

namespace engine {

struct AudioOrders;
struct AudioTap;
struct AudioVoice;

/// Plays one clip, and any number of other clips once alongside it ("shots"). Its volume, its pitch and its
/// object's position can change at any time without causing clicks. It doesn't start by itself, and stops
/// when it is disabled.
class AudioSource final : public Component {
    COMPONENT(AudioSource);

public:
    float volume = 1;
    float pitch = 1; ///< 2 plays twice as fast and an octave higher; 0.1 to 3
    bool loop = false;
    bool positional = false;   ///< heard from the object's position; otherwise the same from everywhere
    float fullDistance = 1;    ///< metres up to which a positional sound has its full loudness
    float silentDistance = 50; ///< metres from which it is silent; in between, its loudness falls evenly
    float spread = 0;          ///< seeming width in degrees: 0 is a point, at 180 both ears hear the same
    int priority = 128;        ///< if too many sounds play at once, those with the lowest numbers are heard
    bool ignoresPause = false; ///< keeps playing while the mixer is paused

    float lowest = 0, highest = 0; ///< hertz between which sound passes, as in a small speaker; 0 is no limit

    const std::shared_ptr<AudioClip>& Clip() const { return clip; }
    /// Stops the current clip, unless it stays the same.
    void SetClip(std::shared_ptr<AudioClip> newClip);

    /// Starts the clip at `Time()`. A clip that is playing starts again from its beginning; a paused one
    /// continues.
    void Play();
    /// Plays a clip once alongside everything else, at `scale` times the source's volume and `higher` times
    /// its pitch, even if these change meanwhile.
    void PlayOnce(std::shared_ptr<AudioClip> shot, float scale = 1, float higher = 1);
    void Stop(); ///< stops the clip and all shots, and sets the clip's time to 0
    void Pause();
    void Resume(); ///< continues what was paused, but starts nothing else

    /// Whether the clip or a shot is playing, even while the mixer is paused; false after `Pause`.
    bool Playing() const;
    /// The clip's position in seconds at the start of this frame. It can be set before the clip plays, or
    /// while it does.
    float Time() const;
    void SetTime(float seconds);

    /// Copies the clip's latest samples for the left ear, at most 2,048, the oldest first. They have the
    /// source's volume, but aren't weakened by distance. The first call only starts their recording, and
    /// gives silence.
    void ReadOutput(std::span<float> samples) const;
    /// The strength of 1,024 frequencies in these samples, from 0 Hz to half of `AudioMixer::Rate`.
    void ReadSpectrum(std::span<float, 1024> bins) const;

private:
    friend class AudioMixer;
    void OnDisabled() override { Stop(); }
    /// Passes `orders` on to the clip and shots that are playing, and adds those that began in this frame to
    /// `begun`.
    void Direct(const AudioOrders& orders, std::vector<std::shared_ptr<AudioVoice>>& begun);

    std::shared_ptr<AudioClip> clip;
    std::shared_ptr<AudioVoice> main;
    std::vector<std::shared_ptr<AudioVoice>> shots;
    mutable std::shared_ptr<AudioTap> tap;
    double time = 0;
    bool paused = false;
};

} // namespace engine
