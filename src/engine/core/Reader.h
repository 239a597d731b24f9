#pragma once
#include "engine/core/Fields.h"
#include "engine/core/Name.h"
#include "engine/core/Stream.h"
#include <cstring>
#include <string>
#include <vector>

namespace engine {

/// Reads what `Writer` wrote, from memory or from a source. Asking for more than is left throws EndOfData.
/// Functions that take a section check the value, and throw InvalidData with the section's name. Whole
/// records are read by `reader(record)`, see `Fields`.
class Reader : public Fields<Reader> {
public:
    static constexpr bool Reading = true;

    /// The bytes must outlive the reader.
    explicit Reader(std::span<const uint8_t> bytes) : next(bytes.data()), end(next + bytes.size()) {}
    /// Reads through a small buffer, and never takes more than `length` bytes from the source.
    Reader(ByteSource& source, uint64_t length);
    Reader(const Reader&) = delete;

    /// How many more bytes can be read at most.
    uint64_t Left() const { return uint64_t(end - next) + waiting; }

    bool Bool() { return Get<uint8_t>() != 0; }
    bool Bool(const char* section); ///< refuses bytes other than 0 and 1
    uint8_t Byte() { return Get<uint8_t>(); }
    int16_t Int16() { return Get<int16_t>(); }
    uint16_t UInt16() { return Get<uint16_t>(); }
    int32_t Int32() { return Get<int32_t>(); }
    int32_t Int32(const char* section, int32_t lowest, int32_t highest);
    uint32_t UInt32() { return Get<uint32_t>(); }
    int64_t Int64() { return Get<int64_t>(); }
    uint64_t UInt64() { return Get<uint64_t>(); }
    float Float() { return Get<float>(); }
    float Float(const char* section); ///< refuses infinities and NaN
    double Double() { return Get<double>(); }
    double Double(const char* section); ///< refuses infinities and NaN
    engine::Decimal Decimal(const char* section = "Decimal");

    /// Returns valid UTF-8: invalid bytes become U+FFFD.
    std::string Text();
    /// Refuses more than `longest` UTF-16 units.
    std::string Text(const char* section, size_t longest);

    /// Reads how many things follow. Refuses more than `most`, and more than the remaining bytes can hold.
    /// Use it for every count before reserving memory for the things.
    int Count(const char* section, int most, size_t smallestBytesEach = 1);

    /// Refuses data that goes on after the last value.
    void End(const char* section) { Require(Left() == 0, section); }

    // Called by `Fields` for each field of a record
    void Value(bool& value) { value = Bool(); }
    void Value(engine::Decimal& value) { value = Decimal(); }
    void Value(std::string& value) { value = Text(); }
    void Value(Name& value) { value = Name(Text()); }
    template <class T> void Value(T& value) { value = Get<T>(); }

    void Bytes(std::span<uint8_t> into);
    std::vector<uint8_t> Bytes(size_t count);
    void Skip(uint64_t count);

private:
    template <class T> T Get() {
        T value;
        if (size_t(end - next) >= sizeof value) {
            std::memcpy(&value, next, sizeof value);
            next += sizeof value;
        } else {
            Bytes({reinterpret_cast<uint8_t*>(&value), sizeof value});
        }
        return value;
    }
    uint64_t TextBytes();
    std::string Characters(uint64_t bytes);
    void Refill();

    const uint8_t *next, *end;
    ByteSource* source = nullptr;
    uint64_t waiting = 0; // bytes of the source that aren't yet in the buffer
    std::vector<uint8_t> buffer;
};

} // namespace engine
