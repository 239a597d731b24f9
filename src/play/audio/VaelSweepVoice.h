#pragma once
#include "Game.h"

#include "engine/audio/AudioSource.h"
#include <array>
#include <memory>
#include <vector>

/// The sound of brushing: short strokes in random order on two sources that take turns, each beginning before
/// the last one ends. The caller owns the sources, and calls `Update` once per frame.
class VaelSweepVoice {
public:
    using Clips = std::vector<std::shared_ptr<AudioClip>>;

    VaelSweepVoice(Clips clips, AudioSource* a, AudioSource* b);

    /// `intensity` is 0 to 1, `volume` the loudness at 1, `seconds` the length of this frame.
    void Update(float intensity, float pitch, float volume, float seconds);
    void Stop();
    void Pause();
    void UnPause();

    float Level() const { return level; } ///< the intensity as it is heard, 0 to 1
    /// The clip of the latest stroke while it plays; otherwise none.
    std::shared_ptr<AudioClip> Clip() const;

private:
    void Begin(bool fresh);
    int DrawClip() const;

    struct Voice {
        Ref<AudioSource> source;
        float gain = 0, detune = 0; // a little different for each stroke
    };
    std::array<Voice, 2> voices;
    Clips clips;
    int current = -1, lastClip = -1;
    float level = 0;
};
