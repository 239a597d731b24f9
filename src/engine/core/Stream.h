#pragma once
#include <cstdint>
#include <cstring>
#include <span>
#include <vector>

namespace engine {

/// Takes bytes in order: a file, a hash, a compressor in front of either.
class ByteSink {
public:
    virtual ~ByteSink() = default;
    virtual void Write(std::span<const uint8_t> bytes) = 0;
};

/// Gives bytes in order.
class ByteSource {
public:
    virtual ~ByteSource() = default;
    /// Fills `into` from its start and returns how many bytes came: fewer than asked for only at the end.
    virtual size_t Read(std::span<uint8_t> into) = 0;
};

class MemorySink final : public ByteSink {
public:
    void Write(std::span<const uint8_t> more) override {
        bytes.insert(bytes.end(), more.begin(), more.end());
    }
    std::vector<uint8_t> bytes;
};

/// The bytes must outlive it.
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
