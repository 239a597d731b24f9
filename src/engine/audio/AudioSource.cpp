#include "engine/audio/AudioSource.h"
#include "engine/audio/AudioMixer.h"
#include "engine/audio/AudioVoice.h"

#include <algorithm>
#include <utility>

namespace engine {
namespace {

std::shared_ptr<AudioVoice> MakeVoice(std::shared_ptr<AudioClip> clip, double seconds) {
    auto voice = std::make_shared<AudioVoice>();
    voice->frame = voice->seenFrame = seconds * clip->Rate();
    voice->clip = std::move(clip);
    return voice;
}

bool Alive(const std::shared_ptr<AudioVoice>& voice) { return voice && !voice->ended; }

} // namespace

void AudioSource::SetClip(std::shared_ptr<AudioClip> newClip) {
    if (newClip == clip) return;
    main.reset();
    time = 0;
    clip = std::move(newClip);
}

void AudioSource::Play() {
    if (!clip || !Running()) return;
    bool resumes = paused && Alive(main);
    paused = false;
    if (resumes) return;
    main = MakeVoice(clip, Alive(main) ? 0 : time);
    time = 0;
}

void AudioSource::PlayOnce(std::shared_ptr<AudioClip> shot, float scale, float higher) {
    if (!shot || !Running()) return;
    shots.push_back(MakeVoice(std::move(shot), 0));
    shots.back()->scale = scale;
    shots.back()->pitch = higher;
}

// The mixer fades out each voice that no source holds any more.
void AudioSource::Stop() {
    main.reset();
    shots.clear();
    time = 0;
    paused = false;
}

void AudioSource::Pause() { paused = paused || Playing(); }
void AudioSource::Resume() { paused = false; }

bool AudioSource::Playing() const {
    return !paused && (Alive(main) || std::any_of(shots.begin(), shots.end(), Alive));
}

float AudioSource::Time() const { return float(Alive(main) ? main->seenFrame / main->clip->Rate() : time); }

void AudioSource::SetTime(float seconds) {
    if (!clip) return;
    double wanted = seconds > 0 ? std::min(seconds, clip->Length()) : 0;
    if (Alive(main))
        main = MakeVoice(clip, wanted); // the old one fades out while this one fades in
    else
        time = wanted;
}

void AudioSource::ReadOutput(std::span<float> samples) const {
    if (!tap) tap = std::make_shared<AudioTap>();
    AudioMixer::ReadTap(*tap, samples);
}

void AudioSource::ReadSpectrum(std::span<float, 1024> bins) const {
    std::array<float, SpectrumSamples> samples;
    ReadOutput(samples);
    MeasureSpectrum(samples, bins);
}

void AudioSource::Direct(const AudioOrders& orders, std::vector<std::shared_ptr<AudioVoice>>& begun) {
    std::erase_if(shots, [](auto& shot) { return shot->ended; });
    auto direct = [&](const std::shared_ptr<AudioVoice>& voice, bool loops) {
        voice->wanted = orders;
        voice->wanted.loop = loops;
        voice->wanted.paused |= paused;
        voice->wanted.left *= voice->scale;
        voice->wanted.right *= voice->scale;
        voice->wanted.pitch = std::clamp(orders.pitch * voice->pitch, LowestPitch, HighestPitch);
        voice->priority = priority;
        if (!std::exchange(voice->begun, true)) begun.push_back(voice);
    };
    if (Alive(main)) {
        direct(main, loop);
        main->wanted.tap = tap;
    }
    for (auto& shot : shots) direct(shot, false);
}

} // namespace engine
