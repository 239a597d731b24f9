#pragma once
#include <cstddef>
#include <cstdint>
#include <span>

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

} // namespace engine
