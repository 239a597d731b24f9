#pragma once
#include "engine/core/Stream.h"
#include <functional>
#include <memory>

struct z_stream_s;

namespace engine {

class Reader;

enum class Packing {
    Gzip,    ///< with a checksum, for files
    Deflate, ///< bare, for messages
};

/// Compresses what is written to it, at the fastest level, into another sink.
class Compressor final : public ByteSink {
public:
    Compressor(ByteSink& out, Packing packing);
    ~Compressor() override;
    void Write(std::span<const uint8_t> bytes) override;
    /// Must follow the last byte.
    void Finish();

private:
    void Run(std::span<const uint8_t> bytes, int flush);

    ByteSink& out;
    std::unique_ptr<z_stream_s> stream;
};

/// Gives the bytes that a compressor was fed. Damaged data throws InvalidData with the section's name; data
/// that is cut off just ends early. The checksum is checked by the read that meets the end, so ask for one
/// byte more than expected.
class Decompressor final : public ByteSource {
public:
    Decompressor(ByteSource& in, Packing packing, const char* section = "Compressed data");
    ~Decompressor() override;
    size_t Read(std::span<uint8_t> into) override;
    /// True once the data was complete.
    bool Ended() const { return ended; }

private:
    ByteSource& in;
    const char* section;
    std::unique_ptr<z_stream_s> stream;
    std::vector<uint8_t> buffer;
    bool ended = false;
};

std::vector<uint8_t> Compress(std::span<const uint8_t> bytes, Packing packing);
/// Throws InvalidData when the data is damaged, cut off or unpacks to more than `most` bytes.
std::vector<uint8_t> Decompress(std::span<const uint8_t> bytes, Packing packing, size_t most);
/// Unpacks only as `read` goes on, so that only what it keeps takes memory. Throws InvalidData when the data
/// is damaged, ends too early, or goes on after what was read.
void ReadPacked(std::span<const uint8_t> bytes, Packing packing, uint64_t most,
                const std::function<void(Reader&)>& read);

} // namespace engine
