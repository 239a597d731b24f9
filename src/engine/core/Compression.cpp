#include "engine/core/Compression.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Reader.h"

#include <algorithm>
#include <new>
#include <zlib.h>

namespace engine {
namespace {

constexpr size_t BlockSize = 65536;

int WindowBits(Packing packing) { return packing == Packing::Gzip ? 15 + 16 : -15; }

} // namespace

Compressor::Compressor(ByteSink& out, Packing packing) : out(out), stream(std::make_unique<z_stream>()) {
    if (deflateInit2(stream.get(), Z_BEST_SPEED, Z_DEFLATED, WindowBits(packing), 8, Z_DEFAULT_STRATEGY) !=
        Z_OK) {
        throw std::bad_alloc();
    }
}
Compressor::~Compressor() { deflateEnd(stream.get()); }

void Compressor::Write(std::span<const uint8_t> bytes) {
    // zlib's sizes have only 32 bits, so this passes the bytes on in pieces.
    for (size_t i = 0; i < bytes.size(); i += 1 << 30)
        Run(bytes.subspan(i, std::min<size_t>(bytes.size() - i, 1 << 30)), Z_NO_FLUSH);
}
void Compressor::Finish() { Run({}, Z_FINISH); }

void Compressor::Run(std::span<const uint8_t> bytes, int flush) {
    uint8_t packed[BlockSize];
    stream->next_in = const_cast<uint8_t*>(bytes.data());
    stream->avail_in = uInt(bytes.size());
    do {
        stream->next_out = packed;
        stream->avail_out = BlockSize;
        deflate(stream.get(), flush);
        if (stream->avail_out < BlockSize) out.Write({packed, BlockSize - stream->avail_out});
    } while (stream->avail_out == 0);
}

Decompressor::Decompressor(ByteSource& in, Packing packing, const char* section)
    : in(in), section(section), stream(std::make_unique<z_stream>()), buffer(BlockSize / 4) {
    if (inflateInit2(stream.get(), WindowBits(packing)) != Z_OK) throw std::bad_alloc();
}
Decompressor::~Decompressor() { inflateEnd(stream.get()); }

size_t Decompressor::Read(std::span<uint8_t> into) {
    size_t came = 0;
    while (came < into.size() && !ended) {
        if (stream->avail_in == 0) {
            stream->next_in = buffer.data();
            stream->avail_in = uInt(in.Read(buffer));
        }
        size_t room = std::min<size_t>(into.size() - came, 1 << 30);
        stream->next_out = into.data() + came;
        stream->avail_out = uInt(room);
        int result = inflate(stream.get(), Z_NO_FLUSH);
        if (result == Z_BUF_ERROR) break; // no input is left, and zlib holds back no output
        if (result != Z_OK && result != Z_STREAM_END) throw InvalidData(section);
        came += room - stream->avail_out;
        ended = result == Z_STREAM_END;
    }
    return came;
}

std::vector<uint8_t> Compress(std::span<const uint8_t> bytes, Packing packing) {
    MemorySink packed;
    Compressor compressor(packed, packing);
    compressor.Write(bytes);
    compressor.Finish();
    return std::move(packed.bytes);
}

std::vector<uint8_t> Decompress(std::span<const uint8_t> bytes, Packing packing, size_t most) {
    MemorySource packed(bytes);
    Decompressor decompressor(packed, packing);
    std::vector<uint8_t> result;
    // Grows with what is really unpacked, so that a few damaged bytes can't make it reserve all of `most`.
    for (size_t step = BlockSize;; step *= 2) {
        size_t had = result.size(), asked = std::min(step, most + 1 - had);
        result.resize(had + asked);
        size_t came = decompressor.Read(std::span(result).subspan(had));
        result.resize(had + came);
        if (result.size() > most || (came < asked && !decompressor.Ended()))
            throw InvalidData("Compressed data");
        if (came < asked) return result;
    }
}

void ReadPacked(std::span<const uint8_t> bytes, Packing packing, uint64_t most,
                const std::function<void(Reader&)>& read) {
    MemorySource packed(bytes);
    Decompressor unpacked(packed, packing);
    Reader reader(unpacked, most);
    read(reader);
    try {
        reader.Byte();
    } catch (const EndOfData&) {
        return;
    }
    throw InvalidData("Compressed data");
}

} // namespace engine
