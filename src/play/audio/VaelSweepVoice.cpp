#include "play/audio/VaelSweepVoice.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"

#include <algorithm>

namespace {

constexpr float Overlap = 0.22f;                 // seconds before a stroke's end at which the next one begins
constexpr float Attack = 0.05f, Release = 0.16f; // seconds from silence to full loudness, and back
// The first stroke after a silence skips its soft beginning: this many seconds, or this share of its length
// if that is less.
constexpr float SkipSwell = 0.08f;
constexpr float SkipShare = 0.1f;
constexpr float Silence = 0.001f;

} // namespace

VaelSweepVoice::VaelSweepVoice(Clips clips, AudioSource* a, AudioSource* b) : clips(std::move(clips)) {
    voices[0].source = a;
    voices[1].source = b;
    for (Voice& voice : voices) {
        if (!voice.source) continue;
        voice.source->loop = false;
        voice.source->volume = 0;
    }
}

void VaelSweepVoice::Update(float intensity, float pitch, float volume, float seconds) {
    intensity = Clamp01(intensity);
    level = MoveTowards(level, intensity, seconds / (level < intensity ? Attack : Release));
    if (level <= Silence || clips.empty()) {
        Stop();
        return;
    }

    AudioSource* newest = current < 0 ? nullptr : voices[current].source.Get();
    if (!newest || !newest->Playing()) {
        Begin(true);
    } else if ((newest->Clip()->Length() - newest->Time()) / std::max(newest->pitch, 0.1f) <= Overlap) {
        Begin(false);
    }
    for (Voice& voice : voices) {
        if (!voice.source || !voice.source->Playing()) continue;
        voice.source->pitch = voice.detune * pitch;
        voice.source->volume = level * volume * voice.gain;
    }
}

int VaelSweepVoice::DrawClip() const {
    int count = int(clips.size());
    if (lastClip < 0 || count == 1) return random::Range(0, count);
    int drawn = random::Range(0, count - 1); // never the same one twice in a row
    return drawn >= lastClip ? drawn + 1 : drawn;
}

void VaelSweepVoice::Begin(bool fresh) {
    int drawn = DrawClip(), next = current < 0 ? 0 : 1 - current;
    Voice& voice = voices[next];
    if (!clips[drawn] || !voice.source) return;
    voice.source->Stop();
    voice.source->SetClip(clips[drawn]);
    voice.source->volume = 0;
    voice.gain = random::Range(0.82f, 1.0f);
    voice.detune = random::Range(0.96f, 1.04f);
    if (fresh) voice.source->SetTime(std::min(clips[drawn]->Length() * SkipShare, SkipSwell));
    voice.source->Play();
    current = next;
    lastClip = drawn;
}

void VaelSweepVoice::Stop() {
    for (Voice& voice : voices) {
        if (voice.source) voice.source->Stop();
    }
    level = 0;
    current = -1;
}

void VaelSweepVoice::Pause() {
    for (Voice& voice : voices) {
        if (voice.source) voice.source->Pause();
    }
}

void VaelSweepVoice::UnPause() {
    for (Voice& voice : voices) {
        if (voice.source) voice.source->Resume();
    }
}

std::shared_ptr<AudioClip> VaelSweepVoice::Clip() const {
    AudioSource* newest = current < 0 ? nullptr : voices[current].source.Get();
    return newest && newest->Playing() ? newest->Clip() : nullptr;
}
