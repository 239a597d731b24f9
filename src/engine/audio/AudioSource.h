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

/// Plays one clip, and any number of single shots alongside it. Its public values may change at any time,
/// without clicks. Makes no sound unless told to, and stops when it is disabled.
class AudioSource final : public Component {
    COMPONENT(AudioSource);

public:
    float volume = 1;
    float pitch = 1; ///< 2 plays twice as fast and an octave higher; 0.1 to 3
    bool loop = false;
    bool positional = false;   ///< heard from the object's place; else flat, the same in both ears
    float fullDistance = 1;    ///< metres up to which a positional sound has its full loudness
    float silentDistance = 50; ///< metres from which it is silent; it falls off evenly in between
    float spread = 0;          ///< degrees that it seems to fill: 0 is a point, 180 is both ears alike
    int priority = 128;        ///< lower ones are heard first when too many sound at once
    bool ignoresPause = false; ///< sounds on while the mixer is paused

    float lowest = 0, highest = 0; ///< hertz that pass, as through a small speaker; 0 is no limit

    const std::shared_ptr<AudioClip>& Clip() const { return clip; }
    /// Another clip ends the one that plays.
    void SetClip(std::shared_ptr<AudioClip> newClip);

    /// Starts the clip at `Time()`, from its beginning when it plays already, or goes on after a pause.
    void Play();
    /// Plays a clip once alongside everything else; its loudness is `scale` times the source's volume, also
    /// when that changes, and its pitch `higher` times the source's.
    void PlayOnce(std::shared_ptr<AudioClip> shot, float scale = 1, float higher = 1);
    void Stop(); ///< the clip and all shots; the clip's time goes back to 0
    void Pause();
    void Resume(); ///< what was paused; nothing else starts

    /// Whether the clip or a shot sounds; false while paused.
    bool Playing() const;
    /// Where the clip plays, in its seconds, as of this frame's start. May be set before and while it plays.
    float Time() const;
    void SetTime(float seconds);

    /// What the clip last sounded like in the left ear, oldest sample first, at this volume but from any
    /// distance. For displays: up to 2,048 samples, or the strength of 1,024 frequencies up to half of
    /// `AudioMixer::Rate`. Silence until the frame after the first call.
    void ReadOutput(std::span<float> samples) const;
    void ReadSpectrum(std::span<float, 1024> bins) const;

private:
    friend class AudioMixer;
    void OnDisabled() override { Stop(); }
    /// Tells the clip and shots that play how to go on, and hands over those that began in this frame.
    void Direct(const AudioOrders& orders, std::vector<std::shared_ptr<AudioVoice>>& begun);

    std::shared_ptr<AudioClip> clip;
    std::shared_ptr<AudioVoice> main;
    std::vector<std::shared_ptr<AudioVoice>> shots;
    mutable std::shared_ptr<AudioTap> tap;
    double time = 0;
    bool paused = false;
};

} // namespace engine
