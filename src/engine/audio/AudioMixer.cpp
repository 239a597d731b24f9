#include "engine/audio/AudioMixer.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/AudioVoice.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Frame.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <mutex>
#include <vector>

namespace engine {
namespace {

// Everything is mixed in blocks of this many frames (about 5 ms). A change of loudness is spread over one
// block, so that it doesn't click.
constexpr int Block = 256;
// Fades of 1 ms and 2 ms, so that clips which start or end loud don't click.
constexpr int StartFrames = 48, EndFrames = 96;
constexpr int LongestWindow = int(Block * HighestPitch * 192000 / AudioMixer::Rate) + 8;

constexpr float FarEar = 0.8f;   // how far to one side sounds move at most; below 1, both ears hear them
constexpr float NearHead = 0.5f; // metres within which a sound moves into the middle of the head

constexpr float LoudestPeak = 0.97f;
// After a loud peak was turned down, this share of the missing loudness returns in each block: most of it is
// back within half a second.
constexpr float LimiterRecovery = 0.02f;

struct State {
    float volume = 1;
    bool paused = false, devicePlays = false;
    double unrendered = 0; // without a device: the fraction of an audio frame that `Step` has yet to mix
    std::vector<float> lastFrame;
    std::vector<std::shared_ptr<AudioVoice>> begun; // voices that began in this frame

    std::mutex lock; // held while a block is mixed, and while the main thread exchanges data with the mixing
    std::vector<std::shared_ptr<AudioVoice>> voices;
    float masterVolume = 1;

    // Only for the mixing
    std::array<float, Block * 2> block{}, nextBlock{};
    size_t used = Block * 2;
    float mixVolume = 1;
    // Factors on the loudness: the current one, and the highest with which the next block doesn't clip.
    float limiter = 1, needed = 1;
};

// Never destroyed, because the device's thread may still run while the program exits.
State& Get() {
    static State& state = *new State;
    return state;
}

// Limits a value to between 0 and `highest`, and NaN to 0: one wrong value would spoil the sum of all sounds.
float Amount(float value, float highest) { return value > 0 ? std::min(value, highest) : 0; }

struct Ears {
    DVec3 position{0};
    Vec3 right{0};
    bool present = false;
};

Ears FindEars() {
    Ears ears;
    ForEachRunning<AudioListener>([&](AudioListener& listener) { // the one that was enabled last counts
        ears = {listener.Object().ExactPosition(), listener.Object().RightAxis(), true};
    });
    return ears;
}

AudioOrders OrdersOf(const AudioSource& source, const Ears& ears) {
    AudioOrders orders;
    orders.left = orders.right = Amount(source.volume, 4);
    orders.volume = orders.left;
    orders.lowest = source.lowest;
    orders.highest = source.highest;
    orders.pitch = std::max(Amount(source.pitch, HighestPitch), LowestPitch);
    orders.paused = Get().paused && !source.ignoresPause;
    if (!source.positional) return orders;

    Vec3 way(source.Object().ExactPosition() - ears.position);
    float distance = Length(way), range = std::max(source.silentDistance - source.fullDistance, 0.001f);
    float loudness = ears.present ? 1 - Clamp01((distance - source.fullDistance) / range) : 0;
    float width = 1 - Clamp01(source.spread / 180);
    float side = Dot(Normalize(way), ears.right) * std::min(distance / NearHead, 1.f) * FarEar * width;
    float angle = (side + 1) * Pi / 4;
    orders.left = Amount(orders.left * loudness * std::sqrt(2.f) * std::cos(angle), 6);
    orders.right = Amount(orders.right * loudness * std::sqrt(2.f) * std::sin(angle), 6);
    orders.mono = true;
    return orders;
}

// If too many voices would sound at once, the least important and then the quietest ones continue in silence.
void KeepMostImportant(State& state) {
    if (state.voices.size() + state.begun.size() <= AudioMixer::MostVoices) return;
    std::vector<AudioVoice*> heard;
    for (auto* voices : {&state.voices, &state.begun}) {
        for (auto& voice : *voices) {
            if (!voice->wanted.ending && voice->wanted.left + voice->wanted.right > 0)
                heard.push_back(voice.get());
        }
    }
    if (heard.size() <= AudioMixer::MostVoices) return;
    auto first = heard.begin() + AudioMixer::MostVoices;
    std::nth_element(heard.begin(), first, heard.end(), [](AudioVoice* a, AudioVoice* b) {
        if (a->priority != b->priority) return a->priority < b->priority;
        return a->wanted.left + a->wanted.right > b->wanted.left + b->wanted.right;
    });
    for (auto i = first; i != heard.end(); ++i) (*i)->wanted.left = (*i)->wanted.right = 0;
}

// Passes each voice's orders to the mixing, and reads back its position in the clip.
void Exchange(State& state) {
    std::vector<std::shared_ptr<AudioVoice>> ended; // their memory is freed after the lock
    std::lock_guard guard(state.lock);
    state.masterVolume = state.volume;
    state.voices.insert(state.voices.end(), state.begun.begin(), state.begun.end());
    state.begun.clear();
    for (auto& voice : state.voices) {
        voice->orders = voice->wanted;
        voice->seenFrame = voice->frame;
        voice->ended = voice->over;
        if (voice->ended) ended.push_back(voice);
    }
    if (!ended.empty()) std::erase_if(state.voices, [](auto& voice) { return voice->ended; });
}

// The functions from here to the end of the namespace do the mixing, on the sound device's thread if there is
// one.

// Reads `count` frames of a clip from `first` on. Before its start and after its end, the clip repeats if
// `loop` is set, and is silent otherwise.
void Fetch(const AudioClip& clip, int64_t first, int count, bool loop, float* samples) {
    const int channels = clip.Channels();
    const int64_t frames = clip.Frames();
    while (count > 0) {
        int64_t at = loop ? (first % frames + frames) % frames : first;
        int run = int(std::min<int64_t>(count, at < 0 ? -at : at < frames ? frames - at : count));
        if (at < 0 || at >= frames) {
            std::fill_n(samples, run * channels, 0.f);
        } else {
            const int16_t* from = clip.Samples() + at * channels;
            for (int i = 0; i < run * channels; i++) samples[i] = float(from[i]) * (1 / 32768.f);
        }
        samples += run * channels;
        first += run;
        count -= run;
    }
}

// Returns the value between `b` (t = 0) and `c` (t = 1), on a smooth curve through four neighbouring samples.
float Between(float a, float b, float c, float d, float t) {
    float slope = (c - a) * 0.5f, bend = a - 2.5f * b + 2 * c - 0.5f * d,
          twist = (d - a) * 0.5f + (b - c) * 1.5f;
    return ((twist * t + bend) * t + slope) * t + b;
}

// Converts one block of a voice to the mixer's rate, as separate samples for left and right.
void Resample(const AudioVoice& voice, double speed, float* left, float* right) {
    std::array<float, LongestWindow * 2> window;
    int64_t first = int64_t(voice.frame) - 1;
    int count = int(voice.frame + speed * Block) - int(voice.frame) + 5;
    Fetch(*voice.clip, first, count, voice.orders.loop, window.data());

    // Positions in the window are fixed-point numbers with 31 fractional bits: a third faster than floating
    // point.
    constexpr double One = 1ll << 31;
    const int64_t start = int64_t((voice.frame - double(first) - 1) * One), step = int64_t(speed * One);
    auto whole = [&](int i) { return int((start + step * i) >> 31); };
    auto fraction = [&](int i) { return float(int32_t((start + step * i) & 0x7fffffff)) * float(1 / One); };
    if (voice.clip->Channels() == 1) {
        for (int i = 0; i < Block; i++) {
            const float* s = &window[whole(i)];
            left[i] = right[i] = Between(s[0], s[1], s[2], s[3], fraction(i));
        }
        return;
    }
    for (int i = 0; i < Block; i++) {
        const float* s = &window[whole(i) * 2];
        float t = fraction(i);
        left[i] = Between(s[0], s[2], s[4], s[6], t);
        right[i] = Between(s[1], s[3], s[5], s[7], t);
    }
    if (voice.orders.mono) {
        for (int i = 0; i < Block; i++) left[i] = right[i] = (left[i] + right[i]) * 0.5f;
    }
}

// A second-order filter that keeps what lies above (or below) a frequency.
void Filter(float* samples, float hertz, bool keepHigh, std::array<float, 2>& memory) {
    float k = std::tan(Pi * std::min(hertz / AudioMixer::Rate, 0.49f)),
          scale = 1 / (1 + std::sqrt(2.f) * k + k * k);
    float outer = (keepHigh ? 1 : k * k) * scale, inner = keepHigh ? -2 * outer : 2 * outer;
    float first = 2 * (k * k - 1) * scale, second = (1 - std::sqrt(2.f) * k + k * k) * scale;
    auto [a, b] = memory;
    for (int i = 0; i < Block; i++) {
        float in = samples[i], out = outer * in + a;
        a = inner * in - first * out + b;
        b = outer * in - second * out;
        samples[i] = out;
    }
    memory = {a, b};
}

void FilterVoice(AudioVoice& voice, float* left, float* right) {
    if (voice.orders.lowest > 0) {
        Filter(left, voice.orders.lowest, true, voice.filters[0]);
        Filter(right, voice.orders.lowest, true, voice.filters[1]);
    }
    if (voice.orders.highest > 0) {
        Filter(left, voice.orders.highest, false, voice.filters[2]);
        Filter(right, voice.orders.highest, false, voice.filters[3]);
    }
}

void Tap(AudioTap& tap, const float* samples, float volume) {
    for (int i = 0; i < Block; i++) tap.samples[(tap.next + i) % SpectrumSamples] = samples[i] * volume;
    tap.next = (tap.next + Block) % SpectrumSamples;
}

void Advance(AudioVoice& voice, double speed) {
    voice.frame += speed * Block;
    if (voice.frame < voice.clip->Frames()) return;
    if (voice.orders.loop)
        voice.frame = std::fmod(voice.frame, double(voice.clip->Frames()));
    else
        voice.over = true;
}

void MixVoice(AudioVoice& voice, float* sum) {
    if (voice.over) return;
    if (voice.clip->Frames() == 0) {
        voice.over = true;
        return;
    }
    const AudioOrders& orders = voice.orders;
    bool silent = orders.paused || orders.ending;
    float toLeft = silent ? 0 : orders.left, toRight = silent ? 0 : orders.right;
    double speed = double(orders.pitch) * voice.clip->Rate() / AudioMixer::Rate;

    bool tapped = orders.tap && !silent;
    if (voice.left + voice.right + toLeft + toRight == 0 && !tapped) {
        if (orders.ending)
            voice.over = true;
        else if (!orders.paused)
            Advance(voice, speed);
        return;
    }

    float left[Block], right[Block];
    Resample(voice, speed, left, right);
    FilterVoice(voice, left, right);
    if (tapped) Tap(*orders.tap, left, orders.volume);
    if (!orders.loop) {
        int remaining = int((voice.clip->Frames() - voice.frame) / speed);
        for (int i = std::max(0, remaining - EndFrames); i < std::min(Block, remaining); i++) {
            float fade = Smoothstep(float(remaining - i) / EndFrames);
            left[i] *= fade;
            right[i] *= fade;
        }
    }

    // A clip that starts at its beginning fades in faster, to keep its attack.
    int change = !voice.started && voice.frame == 0 ? StartFrames : Block;
    if (voice.left == toLeft && voice.right == toRight) change = 0;
    for (int i = 0; i < change; i++) {
        float t = Smoothstep(float(i) / float(change));
        sum[i * 2] += left[i] * (voice.left + (toLeft - voice.left) * t);
        sum[i * 2 + 1] += right[i] * (voice.right + (toRight - voice.right) * t);
    }
    for (int i = change; i < Block; i++) {
        sum[i * 2] += left[i] * toLeft;
        sum[i * 2 + 1] += right[i] * toRight;
    }
    voice.left = toLeft;
    voice.right = toRight;
    voice.started = true;
    Advance(voice, speed);
}

// Mixes one block ahead, so that the sum can be turned down before a loud peak, and isn't cut off there.
void MixBlock(State& state) {
    std::swap(state.block, state.nextBlock);
    state.nextBlock.fill(0);
    float volume;
    {
        std::lock_guard guard(state.lock);
        for (auto& voice : state.voices) MixVoice(*voice, state.nextBlock.data());
        volume = state.masterVolume;
    }
    float peak = 0;
    for (int i = 0; i < Block * 2; i++) {
        state.nextBlock[i] *= state.mixVolume + (volume - state.mixVolume) * float(i / 2) / Block;
        peak = std::max(peak, std::abs(state.nextBlock[i]));
    }
    state.mixVolume = volume;

    float needed = peak > LoudestPeak ? LoudestPeak / peak : 1, before = state.limiter;
    float recovered = before + (1 - before) * LimiterRecovery;
    state.limiter = std::min({recovered, state.needed, needed});
    state.needed = needed;
    for (int i = 0; i < Block * 2; i++)
        state.block[i] *= before + (state.limiter - before) * float(i / 2) / Block;
}

} // namespace

float AudioMixer::Volume() { return Get().volume; }
void AudioMixer::SetVolume(float volume) { Get().volume = Amount(volume, 1); }
bool AudioMixer::Paused() { return Get().paused; }
void AudioMixer::SetPaused(bool paused) { Get().paused = paused; }
std::span<const float> AudioMixer::LastFrame() { return Get().lastFrame; }
void AudioMixer::SetDevicePlays(bool plays) { Get().devicePlays = plays; }

void AudioMixer::Start() {
    Frame::Hook(FrameStep::Sound, Step);
    Resources::RegisterReader<AudioClip>(
        ".wav", [](std::shared_ptr<const FileData> file, const std::string& path) {
            return AudioClip::FromWav(path.substr(path.rfind('/') + 1), std::move(file));
        });
}

void AudioMixer::Step() {
    State& state = Get();
    Ears ears = FindEars();
    // Ends each voice, unless its source directs it again below.
    for (auto& voice : state.voices) voice->wanted.ending = true;
    ForEachRunning<AudioSource>(
        [&](AudioSource& source) { source.Direct(OrdersOf(source, ears), state.begun); });
    KeepMostImportant(state);
    Exchange(state);
    if (state.devicePlays) return;

    state.unrendered += double(Time::UnscaledDelta()) * Rate;
    size_t frames = size_t(state.unrendered);
    state.unrendered -= double(frames);
    state.lastFrame.resize(frames * 2);
    Render(state.lastFrame);
    Exchange(state);
}

void AudioMixer::Render(std::span<float> samples) {
    State& state = Get();
    while (!samples.empty()) {
        if (state.used == state.block.size()) {
            MixBlock(state);
            state.used = 0;
        }
        size_t run = std::min(samples.size(), state.block.size() - state.used);
        std::copy_n(state.block.begin() + state.used, run, samples.begin());
        state.used += run;
        samples = samples.subspan(run);
    }
}

void AudioMixer::ReadTap(const AudioTap& tap, std::span<float> samples) {
    std::lock_guard guard(Get().lock);
    size_t first = tap.next + SpectrumSamples - samples.size();
    for (size_t i = 0; i < samples.size(); i++) samples[i] = tap.samples[(first + i) % SpectrumSamples];
}

void AudioMixer::Reset() {
    State& state = Get();
    std::lock_guard guard(state.lock);
    state.voices.clear();
    state.begun.clear();
    state.lastFrame.clear();
    state.volume = state.masterVolume = state.mixVolume = state.limiter = state.needed = 1;
    state.nextBlock.fill(0);
    state.paused = false;
    state.unrendered = 0;
    state.used = state.block.size();
}

} // namespace engine
