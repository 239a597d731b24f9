#include "play/audio/speech/VaelSpeech.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Log.h"
#include "engine/core/Unicode.h"
#include "services/settings/VaelUserSettings.h"
#include "services/text/VaelLoc.h"

namespace {

// How many lines, of all speakers together, may wait to be turned into speech, and how many spoken lines of
// one speaker may wait to be played.
constexpr size_t MostRequests = 8, MostWaiting = 3;
constexpr float LowestHertz = 300, HighestHertz = 3400; // other frequencies are cut off, as over a radio
constexpr int Priority = 32;

} // namespace

void VaelSpeech::Create() {
    if (FindFirst<VaelSpeech>()) return;
    SceneObject& object = SceneObject::Create("Speech");
    object.SurviveSceneChanges();
    object.Add<VaelSpeech>();
}

uint32_t VaelSpeech::Hash(uint64_t speaker) {
    uint64_t x = speaker * 0x9E3779B97F4A7C15u;
    x ^= x >> 29;
    return uint32_t(x ^ (x >> 32));
}

float VaelSpeech::Pitch(uint64_t speaker) { return 0.88f + float((Hash(speaker) >> 8) % 31) / 100; }

VaelSpeech::Speaker& VaelSpeech::SpeakerOf(uint64_t id) {
    Speaker& speaker = speakers[id];
    if (speaker.source) return speaker;
    speaker.source = SceneObject::Create(Format("Speech - {}", id), &Object()).Add<AudioSource>();
    AudioSource& source = *speaker.source;
    source.pitch = Pitch(id);
    source.priority = Priority;
    source.positional = true;
    source.fullDistance = FullMetres;
    source.silentDistance = SilentMetres;
    source.lowest = LowestHertz;
    source.highest = HighestHertz;
    return speaker;
}

void VaelSpeech::Say(uint64_t speaker, std::string_view line, SceneObject* follow) {
    auto* speech = FindFirst<VaelSpeech>();
    if (!speech || speech->broken || IsBlank(line)) return;
    if (follow) speech->SpeakerOf(speaker).follow = follow;
    if (speech->requests.size() >= MostRequests) return;
    speech->requests.push_back(
        {speaker, {Hash(speaker), std::string(line), std::string(VaelLoc::Current().culture)}});
}

void VaelSpeech::Update() {
    if (speaking.Done()) {
        broken = plugin->Broken();
        std::shared_ptr<AudioClip> clip = speaking.Failed() ? nullptr : speaking.Result();
        if (speaking.Failed()) LogWarning("Text to speech failed: {}", speaking.Error());
        speaking.Reset();
        auto& waiting = SpeakerOf(spokenBy).waiting;
        if (clip && waiting.size() < MostWaiting) waiting.push_back(std::move(clip));
    }
    if (broken) requests.clear();
    if (!speaking && !requests.empty()) {
        spokenBy = requests.front().speaker;
        speaking = RunTask(
            [plugin = plugin, line = std::move(requests.front().line)] { return plugin->Speak(line); });
        requests.pop_front();
    }
    for (auto& [id, speaker] : speakers) Play(speaker);
}

void VaelSpeech::Play(Speaker& speaker) {
    AudioSource& source = *speaker.source;
    if (speaker.follow)
        source.Object().SetPosition(speaker.follow->ExactPosition() +
                                    DVec3(speaker.follow->UpAxis() * HeadHeight));
    if (source.Playing() || (speaker.waiting.empty() && !source.Clip())) return;
    source.SetClip(nullptr);
    if (speaker.waiting.empty()) return;
    source.SetClip(std::move(speaker.waiting.front()));
    speaker.waiting.pop_front();
    source.volume = VaelUserSettings::Current().effectsVolume;
    source.Play();
}
