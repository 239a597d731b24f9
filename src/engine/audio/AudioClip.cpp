#include "engine/audio/AudioClip.h"
#include "engine/core/InvalidData.h"
#include "engine/resources/FileData.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace engine {
namespace {

constexpr int LowestRate = 4000, HighestRate = 192000;

template <class T> T ValueAt(std::span<const uint8_t> bytes, size_t at) {
    if (at + sizeof(T) > bytes.size()) throw InvalidData("The sound file ends too early.");
    T value;
    std::memcpy(&value, bytes.data() + at, sizeof value);
    return value;
}

} // namespace

std::shared_ptr<AudioClip> AudioClip::FromSamples(std::string name, std::span<const float> samples,
                                                  int channels, int rate) {
    if (channels < 1 || channels > 2 || rate < LowestRate || rate > HighestRate) {
        throw InvalidData("A sound has one or two channels and a rate from 4,000 to 192,000.");
    }
    std::shared_ptr<AudioClip> clip(new AudioClip);
    clip->name = std::move(name);
    clip->channels = channels;
    clip->rate = rate;
    clip->frames = int(samples.size() / channels);
    clip->own.resize(samples.size());
    std::transform(samples.begin(), samples.end(), clip->own.begin(),
                   [](float sample) { return int16_t(std::lrint(std::clamp(sample, -1.f, 1.f) * 32767)); });
    clip->samples = clip->own.data();
    return clip;
}

std::shared_ptr<AudioClip> AudioClip::FromWav(std::string name, std::shared_ptr<const FileData> file) {
    auto bytes = file->Bytes();
    auto isTag = [&](size_t at, const char* tag) {
        return at + 4 <= bytes.size() && !std::memcmp(bytes.data() + at, tag, 4);
    };
    if (!isTag(0, "RIFF") || !isTag(8, "WAVE")) throw InvalidData("This is no sound file.");

    std::shared_ptr<AudioClip> clip(new AudioClip);
    clip->name = std::move(name);
    clip->channels = 0;
    for (size_t at = 12; at < bytes.size();) {
        size_t size = ValueAt<uint32_t>(bytes, at + 4), start = at + 8;
        if (isTag(at, "fmt ")) {
            bool plain = ValueAt<uint16_t>(bytes, start) == 1 && ValueAt<uint16_t>(bytes, start + 14) == 16;
            clip->channels = ValueAt<uint16_t>(bytes, start + 2);
            uint32_t rate = ValueAt<uint32_t>(bytes, start + 4);
            if (!plain || clip->channels < 1 || clip->channels > 2 || rate < LowestRate ||
                rate > HighestRate) {
                throw InvalidData("Sound files must hold plain 16-bit samples in one or two channels.");
            }
            clip->rate = int(rate);
        }
        if (isTag(at, "data")) {
            if (!clip->channels || start + size > bytes.size())
                throw InvalidData("The sound file ends too early.");
            clip->samples = reinterpret_cast<const int16_t*>(bytes.data() + start);
            clip->frames = int(size / 2 / clip->channels);
            clip->file = std::move(file);
            return clip;
        }
        at = start + size + size % 2;
    }
    throw InvalidData("The sound file holds no samples.");
}

} // namespace engine
