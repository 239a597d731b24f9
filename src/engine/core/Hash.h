#pragma once
#include "engine/core/Fields.h"
#include "engine/core/Stream.h"
#include <bit>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

/// Computes the SHA-256 hash of bytes that arrive in pieces.
class Sha256 : public ByteSink {
public:
    Sha256();
    ~Sha256();
    void Write(std::span<const uint8_t> bytes) override;
    /// Returns the hash of all bytes, as 64 lowercase hexadecimal digits. Nothing can be written after it.
    std::string Hex();

private:
    std::unique_ptr<struct Sha256State> state;
};

std::string Sha256Hex(std::span<const uint8_t> bytes);
std::string Sha256Hex(std::string_view text); ///< of its UTF-8 bytes

/// The common FNV-1a hash. Each step adds one byte, one UTF-16 unit or one 32-bit word. Not for secrets.
struct Fnv64 {
    uint64_t value = 14695981039346656037ull;
    constexpr void Add(uint32_t word) { value = (value ^ word) * 1099511628211ull; }
};

uint64_t HashBytes(std::span<const uint8_t> bytes);
/// Hashes the text's UTF-16 units, each in one step. The result is the same on every computer.
uint64_t HashText64(std::string_view text);
uint32_t HashText32(std::string_view text);

/// Hashes the fields of a record into one number, which is the same on every computer. Two records with the
/// same number can be taken to be equal. `hash(record)` adds a record, see `Fields`. Fast, but not for
/// secrets.
class FieldHash : public Fields<FieldHash> {
public:
    static constexpr bool Hashing = true;

    void Value(const std::string& value) { Add(HashText64(value)); }
    void Value(const Name& value) { Add(value.Hash()); }
    void Value(const Decimal& value) {
        auto parts = value.ToParts();
        Add(parts.low | uint64_t(parts.middle) << 32);
        Add(parts.high | uint64_t(parts.flags) << 32);
    }
    template <class T> void Value(const T& value) {
        static_assert(sizeof value <= 8);
        uint64_t word = 0;
        std::memcpy(&word, &value, sizeof value);
        Add(word);
    }
    uint64_t Result() const { return sum ^ sum >> 32; }

    template <class T> static uint64_t Of(const T& record) {
        FieldHash hash;
        hash(record);
        return hash.Result();
    }

private:
    void Add(uint64_t word) {
        sum = (std::rotl(sum, 23) ^ word) * 0x9E3779B97F4A7C15ull;
        sum ^= sum >> 29;
    }
    uint64_t sum = 0x243F6A8885A308D3ull;
};

} // namespace engine
