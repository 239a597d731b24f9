#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "engine/tasks/Task.h"
#include "play/audio/speech/SpeechPlugin.h"

#include <deque>
#include <map>
#include <memory>
#include <string_view>

namespace engine {
class AudioClip;
class AudioSource;
} // namespace engine

/// Speaks the lines of the chat aloud, as over a small radio, from where each speaker stands. One for the
/// whole program. If speech isn't installed, the log says so once, and all lines stay silent.
class VaelSpeech final : public Component {
    COMPONENT(VaelSpeech);

public:
    static constexpr float FullMetres = 4, SilentMetres = 40;
    static constexpr float HeadHeight = 1.5f; ///< metres from the followed object up to the voice

    /// Creates the component; further calls do nothing. Until then every line stays silent.
    static void Create();
    /// Speaks a line after the same speaker's earlier ones, or drops it if too many are waiting. The voice
    /// follows the object `follow`; if that is null, it keeps following the earlier one.
    static void Say(uint64_t speaker, std::string_view line, SceneObject* follow);

    /// A number that chooses a speaker's voice; the same speaker always gets the same number.
    static uint32_t Hash(uint64_t speaker);
    static float Pitch(uint64_t speaker);

    void Update();

private:
    struct Speaker {
        Ref<AudioSource> source;
        Ref<SceneObject> follow;
        std::deque<std::shared_ptr<AudioClip>> waiting;
    };
    struct Request {
        uint64_t speaker;
        SpeechPlugin::Line line;
    };
    Speaker& SpeakerOf(uint64_t id);
    void Play(Speaker& speaker);

    std::map<uint64_t, Speaker> speakers;
    std::deque<Request> requests;
    std::shared_ptr<SpeechPlugin> plugin = std::make_shared<SpeechPlugin>(); ///< shared with the running task
    Task<std::shared_ptr<AudioClip>> speaking;
    uint64_t spokenBy = 0; ///< the speaker whose line `speaking` prepares
    bool broken = false;
};
