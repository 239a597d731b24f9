#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace engine {

class FileData;

/// A recorded or computed sound. It never changes, so many sources can play it at once, and any thread can
/// use it.
class AudioClip {
public:
    /// Makes a clip from samples between −1 and 1. With two channels, left and right samples alternate.
    /// `rate` is in hertz, from 4,000 to 192,000.
    static std::shared_ptr<AudioClip> FromSamples(std::string name, std::span<const float> samples,
                                                  int channels, int rate);
    /// Reads an uncompressed 16-bit .wav file. The samples aren't copied: those of a mapped file stay on the
    /// disk until they are read. Throws `InvalidData` for any other file.
    static std::shared_ptr<AudioClip> FromWav(std::string name, std::shared_ptr<const FileData> file);

    const std::string& Name() const { return name; }
    float Length() const { return float(frames) / float(rate); } ///< seconds
    int Frames() const { return frames; }                        ///< samples of one channel
    int Channels() const { return channels; }
    int Rate() const { return rate; } ///< frames per second
    const int16_t* Samples() const { return samples; }

private:
    AudioClip() = default;
    std::string name;
    int channels = 1, rate = 48000, frames = 0;
    const int16_t* samples = nullptr;
    std::vector<int16_t> own;
    std::shared_ptr<const FileData> file;
};

} // namespace engine
