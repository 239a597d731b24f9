#pragma once
#include "engine/core/Fields.h"
#include "engine/core/Name.h"
#include "engine/core/Stream.h"
#include <cstring>
#include <string_view>
#include <vector>

namespace engine {

/// Writes values in the format of saves and of messages between players: little-endian, without padding.
/// Collects them in a buffer, which can be reused, or passes them on to a sink in blocks. Whole records are
/// written by `writer(record)`, see `Fields`.
class Writer : public Fields<Writer> {
public:
    Writer() = default;
    /// `Flush` must be called after the last value.
    explicit Writer(ByteSink& sink) : sink(&sink) {}

    void Bool(bool value) { Put(uint8_t(value)); }
    void Byte(uint8_t value) { Put(value); }
    void Int16(int16_t value) { Put(value); }
    void UInt16(uint16_t value) { Put(value); }
    void Int32(int32_t value) { Put(value); }
    void UInt32(uint32_t value) { Put(value); }
    void Int64(int64_t value) { Put(value); }
    void UInt64(uint64_t value) { Put(value); }
    void Float(float value) { Put(value); }
    void Double(double value) { Put(value); }
    void Decimal(const engine::Decimal& value) { Put(value.ToParts()); }
    /// Writes the length in bytes, then the text as UTF-8. Each byte of the length holds 7 bits, lowest
    /// first.
    void Text(std::string_view text);
    void Bytes(std::span<const uint8_t> bytes);

    // Called by `Fields` for each field of a record
    void Value(const engine::Decimal& value) { Decimal(value); }
    void Value(const std::string& value) { Text(value); }
    void Value(const Name& value) { Text(value.Text()); }
    template <class T> void Value(const T& value) { Put(value); }

    std::span<const uint8_t> Data() const { return buffer; }
    size_t Size() const { return buffer.size(); }
    /// Keeps the memory for the next use.
    void Clear() { buffer.clear(); }
    std::vector<uint8_t> Take() { return std::move(buffer); }
    void Flush();

private:
    static constexpr size_t BlockSize = 65536;

    template <class T> void Put(const T& value) {
        size_t at = buffer.size();
        buffer.resize(at + sizeof value);
        std::memcpy(buffer.data() + at, &value, sizeof value);
        if (sink && buffer.size() >= BlockSize) Flush();
    }

    std::vector<uint8_t> buffer;
    ByteSink* sink = nullptr;
};

} // namespace engine
