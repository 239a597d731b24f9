#pragma once
#include "Game.h"

#include "engine/audio/AudioSource.h"
#include <array>
#include <memory>
#include <vector>

/// The sound of brushing: short strokes in random order on two sources that take turns, each beginning before
/// the last one ends. Its owner keeps the sources, and says once a frame how hard something brushes.
class VaelSweepVoice {
public:
    using Clips = std::vector<std::shared_ptr<AudioClip>>;

    VaelSweepVoice(Clips clips, AudioSource* a, AudioSource* b);

    /// `intensity` is 0 to 1, `volume` the loudness at 1, `seconds` the unscaled time of this frame.
    void Update(float intensity, float pitch, float volume, float seconds);
    void Stop();
    void Pause();
    void UnPause();

    float Level() const { return level; } ///< the intensity as it is heard, 0 to 1
    /// The newest stroke while it sounds.
    std::shared_ptr<AudioClip> Clip() const;

private:
    void Begin(bool fresh);
    int DrawClip() const;

    struct Voice {
        Ref<AudioSource> source;
        float gain = 0, detune = 0; // every stroke sounds a little different
    };
    std::array<Voice, 2> voices;
    Clips clips;
    int current = -1, lastClip = -1;
    float level = 0;
};
