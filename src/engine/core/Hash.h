#pragma once
#include "engine/core/Stream.h"
#include <memory>
#include <string>
#include <string_view>

namespace engine {

/// SHA-256 of bytes that come in pieces.
class Sha256 : public ByteSink {
public:
    Sha256();
    ~Sha256();
    void Write(std::span<const uint8_t> bytes) override;
    /// 64 lowercase hexadecimal digits of all bytes so far. Ends the hash.
    std::string Hex();

private:
    std::unique_ptr<struct Sha256State> state;
};

std::string Sha256Hex(std::span<const uint8_t> bytes);
std::string Sha256Hex(std::string_view text); ///< of its UTF-8 bytes

/// The common FNV-1a hash, one step a value: of bytes, of UTF-16 units, of 32-bit words. Not for secrets.
struct Fnv64 {
    uint64_t value = 14695981039346656037ull;
    constexpr void Add(uint32_t word) { value = (value ^ word) * 1099511628211ull; }
};

uint64_t HashBytes(std::span<const uint8_t> bytes);
/// Over whole UTF-16 units: what peers, colours and covers are told apart by.
uint64_t HashText64(std::string_view text);
uint32_t HashText32(std::string_view text);

/// 32 random hexadecimal digits that nobody else will ever draw.
std::string NewUniqueId();

} // namespace engine
