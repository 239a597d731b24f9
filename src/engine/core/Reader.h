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

    /// How many bytes can still come.
    uint64_t Left() const { return uint64_t(end - next) + waiting; }

    bool Bool() { return Get<uint8_t>() != 0; }
    bool Bool(const char* section); ///< nothing but 0 and 1
    uint8_t Byte() { return Get<uint8_t>(); }
    int16_t Int16() { return Get<int16_t>(); }
    uint16_t UInt16() { return Get<uint16_t>(); }
    int32_t Int32() { return Get<int32_t>(); }
    int32_t Int32(const char* section, int32_t lowest, int32_t highest);
    uint32_t UInt32() { return Get<uint32_t>(); }
    int64_t Int64() { return Get<int64_t>(); }
    uint64_t UInt64() { return Get<uint64_t>(); }
    float Float() { return Get<float>(); }
    float Float(const char* section); ///< finite
    double Double() { return Get<double>(); }
    double Double(const char* section); ///< finite
    engine::Decimal Decimal(const char* section = "Decimal");

    /// Always gives valid UTF-8: what isn't becomes U+FFFD.
    std::string Text();
    /// At most `longest` UTF-16 units.
    std::string Text(const char* section, size_t longest);

    /// The number of things that follow: 0 to `most`, and no more than fit into what is left. Check every
    /// count with it before making room for the things.
    int Count(const char* section, int most, size_t smallestBytesEach = 1);

    /// Refuses what comes after the last value.
    void End(const char* section) { Require(Left() == 0, section); }

    // A field of a record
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
    uint64_t waiting = 0; // bytes of the source that the buffer hasn't held yet
    std::vector<uint8_t> buffer;
};

} // namespace engine
