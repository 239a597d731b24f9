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

/// Makes the crew's radio audible to the player at this machine: two voices follow its record on the shared
/// clock, one for each track while it hands over to the next. Also measures what is heard, for displays. On
/// the player's object; the sound hub adds it.
class VaelRadioPlayer final : public Component {
    COMPONENT(VaelRadioPlayer);

public:
    static constexpr int Bands = 32;

    /// The one that plays for the listener; none when nobody hears the radio.
    static VaelRadioPlayer* Local();

    const VaelRadioState::Moment& Moment() const {
        return moment;
    } ///< as of the last frame in which it played
    bool Playing() const;
    std::string CurrentTrack() const; ///< empty when it is silent
    float Time01() const;             ///< how much of the track has played

    // What is heard, whatever its loudness; all from 0 to 1
    float Level() const { return level; }
    float Bass() const;                                          ///< of the four lowest bands
    std::span<const float> Spectrum() const { return spectrum; } ///< the lowest pitch first

    void LateUpdate();

private:
    struct Voice {
        Ref<AudioSource> source;
        int32_t uid = 0; ///< of the queue's entry
        std::string track;
        float gain = 0, target = 0, rate = 1; ///< the fade, and how much of it a second
        double soughtAt = -9;                 ///< unscaled time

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
    float Play(VaelWorld& world); ///< returns how loud it is here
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
    Voice* current = nullptr;                ///< plays the radio's entry
    std::map<std::string, Task<Clip>> clips; ///< of what plays, and of what comes next
    VaelRadioState::Moment moment;
    float level = 0;
    std::array<float, Bands> spectrum{};
};
