#pragma once
#include <cstdint>
#include <cstring>
#include <span>
#include <vector>

namespace engine {

/// Something that bytes are written to in order, such as a file, a hash or a compressor.
class ByteSink {
public:
    virtual ~ByteSink() = default;
    virtual void Write(std::span<const uint8_t> bytes) = 0;
};

/// Something that bytes are read from in order.
class ByteSource {
public:
    virtual ~ByteSource() = default;
    /// Fills `into` from its start, and returns how many bytes were read: fewer than requested only at the
    /// end.
    virtual size_t Read(std::span<uint8_t> into) = 0;
};

class MemorySink final : public ByteSink {
public:
    void Write(std::span<const uint8_t> more) override {
        bytes.insert(bytes.end(), more.begin(), more.end());
    }
    std::vector<uint8_t> bytes;
};

/// Reads from memory, which must outlive it.
class MemorySource final : public ByteSource {
public:
    explicit MemorySource(std::span<const uint8_t> bytes) : left(bytes) {}
    size_t Read(std::span<uint8_t> into) override {
        size_t count = into.size() < left.size() ? into.size() : left.size();
        if (count > 0) std::memcpy(into.data(), left.data(), count);
        left = left.subspan(count);
        return count;
    }

private:
    std::span<const uint8_t> left;
};

} // namespace engine
