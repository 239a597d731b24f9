#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace engine {

class FileData;

/// A recorded or computed sound. Constant once made, shared by all that play it, and usable on any thread.
class AudioClip {
public:
    /// Samples from −1 to 1; with two channels left and right take turns. At any rate: the mixer converts.
    static std::shared_ptr<AudioClip> FromSamples(std::string name, std::span<const float> samples,
                                                  int channels, int rate);
    /// Uncompressed 16-bit sound as .wav files hold it. The samples stay in the mapped file, so long music
    /// takes no memory of its own. Throws `InvalidData`.
    static std::shared_ptr<AudioClip> FromWav(std::string name, std::shared_ptr<const FileData> file);

    const std::string& Name() const { return name; }
    float Length() const { return float(frames) / float(rate); } ///< seconds
    int Frames() const { return frames; }                        ///< samples of one channel
    int Channels() const { return channels; }
    int Rate() const { return rate; } ///< frames a second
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
