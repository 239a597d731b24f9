#pragma once
#include "Game.h"
#include "engine/audio/AudioClip.h"
#include "engine/scene/SceneObject.h"
#include "engine/tasks/Task.h"
#include "rules/records/VaelRadioState.h"

#include <array>
#include <map>
#include <memory>
#include <span>
#include <string>

class VaelPlayerAudio;
class VaelWorld;
namespace engine {
class AudioSource;
}

/// Plays the crew's radio to the player at this computer, in time with a clock that the crew shares. Two
/// voices let one track fade into the next. Also measures what is heard, for displays. On the player's
/// object; `VaelPlayerAudio` adds it.
class VaelRadioPlayer final : public Component {
    COMPONENT(VaelRadioPlayer);

public:
    static constexpr int Bands = 32;

    /// The component of this computer's player. Null without a world, while the game is heard from another
    /// camera than the player's, and while a guest doesn't know yet what the crew hears; but not while the
    /// radio is paused, muted or out of reach.
    static VaelRadioPlayer* Local();

    /// What the crew's radio plays, or where it is paused. Updated in every frame in which `Local` returns
    /// this component.
    const VaelRadioState::Moment& Moment() const { return moment; }
    bool Playing() const;
    std::string CurrentTrack() const; ///< empty while the radio is paused or its track still loads
    float Time01() const;             ///< how much of the track has played, 0 to 1

    // Measures of the music, from 0 to 1, as if it played at full volume; they fall to 0 while it is paused
    // or muted
    float Level() const { return level; }
    float Bass() const;                                          ///< the average of the four lowest bands
    std::span<const float> Spectrum() const { return spectrum; } ///< the lowest pitch first

    void LateUpdate();

private:
    struct Voice {
        Ref<AudioSource> source;
        int32_t uid = 0; ///< of the queue's entry that it plays
        std::string track;
        float gain = 0, target = 0, rate = 1; ///< volume now, volume wanted, change per second
        double soughtAt = -9;                 ///< unscaled time at which it last jumped within its track

        void Fade(float to, float seconds) {
            target = to;
            rate = 1 / seconds;
        }
    };
    using Clip = std::shared_ptr<AudioClip>;

    void OnCreated() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    VaelWorld* HeardWorld() const;
    float Play(VaelWorld& world); ///< returns the volume for both voices
    void Prepare(const VaelRadioState& radio);
    Clip ClipOf(const std::string& track);
    void Follow(const Clip& clip, float position);
    void Change(const VaelRadioState::Entry& entry, const Clip& clip, float position);
    void Begin(Voice& voice, const VaelRadioState::Entry& entry, const Clip& clip, float position);
    void Seek(Voice& voice, float position);
    Voice& Other() { return voices[current == &voices[0] ? 1 : 0]; }
    void FadeOut();
    void Mix(float loudness);
    bool Place(VaelRadioReach reach);
    void Listen();

    Ref<VaelPlayerAudio> hub;
    std::array<Voice, 2> voices;
    Voice* current = nullptr;                ///< the one that began last; the other one fades out
    std::map<std::string, Task<Clip>> clips; ///< the present track, the next one, and perhaps older ones
    VaelRadioState::Moment moment;
    float level = 0;
    std::array<float, Bands> spectrum{};
};
