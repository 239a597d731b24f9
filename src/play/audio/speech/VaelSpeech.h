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
/// whole program. If speech isn't installed, it falls silent after one warning, and nothing else is affected.
class VaelSpeech final : public Component {
    COMPONENT(VaelSpeech);

public:
    static constexpr float FullMetres = 4, SilentMetres = 40;
    static constexpr float HeadHeight = 1.5f; ///< metres over the body that a voice follows

    /// Makes it once. Without it every line stays silent.
    static void Create();
    /// Says a line, after what this speaker said before; when too much waits, not at all. `follow` may be
    /// none: then the voice stays where it was.
    static void Say(uint64_t speaker, std::string_view line, SceneObject* follow);

    /// A number by which a speaker always has the same voice.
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
    std::shared_ptr<SpeechPlugin> plugin = std::make_shared<SpeechPlugin>(); ///< a running task owns it
    Task<std::shared_ptr<AudioClip>> speaking;
    uint64_t spokenBy = 0; ///< whose line `speaking` is
    bool broken = false;
};
