#pragma once
#include "engine/core/Fields.h"
#include "engine/core/Stream.h"
#include <bit>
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

/// One number for all fields of a record, the same on every machine: two records with the same number are the
/// same. `hash(record)` adds one, see `Fields`. Fast, and not for secrets.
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
