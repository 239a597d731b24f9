#pragma once
#include "engine/core/Stream.h"
#include <functional>
#include <memory>

struct z_stream_s;

namespace engine {

class Reader;

enum class Packing {
    Gzip,    ///< with a checksum, for files
    Deflate, ///< without header and checksum, for messages
};

/// Compresses what is written to it, at the fastest level, into another sink.
class Compressor final : public ByteSink {
public:
    Compressor(ByteSink& out, Packing packing);
    ~Compressor() override;
    void Write(std::span<const uint8_t> bytes) override;
    /// Writes what is still held back. Must be called after the last `Write`.
    void Finish();

private:
    void Run(std::span<const uint8_t> bytes, int flush);

    ByteSink& out;
    std::unique_ptr<z_stream_s> stream;
};

/// Unpacks what a `Compressor` has written. Damaged data throws InvalidData with the section's name; data
/// that is cut off only ends early. The checksum is checked by the read that reaches the end of the data: to
/// be sure of that, ask for one byte more than you expect.
class Decompressor final : public ByteSource {
public:
    Decompressor(ByteSource& in, Packing packing, const char* section = "Compressed data");
    ~Decompressor() override;
    size_t Read(std::span<uint8_t> into) override;
    /// Whether the end of the compressed data was reached, so that nothing was cut off.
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
/// Calls `read` with a reader that unpacks up to `most` bytes as it goes, so that only what `read` keeps
/// takes memory. Throws InvalidData if the data is damaged or too short, or if `read` leaves some of those
/// bytes unread.
void ReadPacked(std::span<const uint8_t> bytes, Packing packing, uint64_t most,
                const std::function<void(Reader&)>& read);

} // namespace engine
