#pragma once
#include "engine/core/Fields.h"
#include "engine/core/Name.h"
#include "engine/core/Stream.h"
#include <cstring>
#include <string_view>
#include <vector>

namespace engine {

/// Writes values as saves and crewmates read them: little-endian, without padding. Keeps them in a buffer of
/// its own, which can be reused, or hands them to a sink in blocks. Whole records are written by
/// `writer(record)`, see `Fields`.
class Writer : public Fields<Writer> {
public:
    Writer() = default;
    /// `Flush` must follow the last value.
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
    /// UTF-8 after its length in bytes, which takes 7 bits of each byte, lowest first.
    void Text(std::string_view text);
    void Bytes(std::span<const uint8_t> bytes);

    // A field of a record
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
