#include "engine/core/Reader.h"
#include "engine/core/Unicode.h"

#include <algorithm>
#include <cmath>

namespace engine {

Reader::Reader(ByteSource& source, uint64_t length) : source(&source), waiting(length) {
    buffer.resize(size_t(std::min<uint64_t>(length, 65536)));
    next = end = buffer.data();
}

bool Reader::Bool(const char* section) {
    uint8_t value = Byte();
    Require(value <= 1, section);
    return value == 1;
}

int32_t Reader::Int32(const char* section, int32_t lowest, int32_t highest) {
    int32_t value = Int32();
    Require(value >= lowest && value <= highest, section);
    return value;
}

float Reader::Float(const char* section) {
    float value = Float();
    Require(std::isfinite(value), section);
    return value;
}

double Reader::Double(const char* section) {
    double value = Double();
    Require(std::isfinite(value), section);
    return value;
}

Decimal Reader::Decimal(const char* section) {
    auto parts = Get<engine::Decimal::Parts>();
    Require(engine::Decimal::Valid(parts), section);
    return engine::Decimal(parts);
}

uint64_t Reader::TextBytes() {
    uint64_t length = 0;
    for (int shift = 0;; shift += 7) {
        uint8_t byte = Byte();
        length |= uint64_t(byte & 127) << shift;
        if (byte < 128) return length;
        Require(shift < 28, "Text length");
    }
}

std::string Reader::Characters(uint64_t bytes) {
    if (bytes > Left()) throw EndOfData();
    std::string text(size_t(bytes), '\0');
    Bytes({reinterpret_cast<uint8_t*>(text.data()), text.size()});
    return RepairUtf8(std::move(text));
}

std::string Reader::Text() { return Characters(TextBytes()); }

std::string Reader::Text(const char* section, size_t longest) {
    uint64_t bytes = TextBytes();
    Require(bytes <= longest * 3, section); // a UTF-16 unit takes at most 3 bytes of UTF-8
    std::string text = Characters(bytes);
    Require(Utf16Length(text) <= longest, section);
    return text;
}

int Reader::Count(const char* section, int most, size_t smallestBytesEach) {
    int count = Int32(section, 0, most);
    if (uint64_t(count) * smallestBytesEach > Left()) throw EndOfData();
    return count;
}

void Reader::Bytes(std::span<uint8_t> into) {
    if (into.size() > Left()) throw EndOfData();
    while (true) {
        size_t ready = std::min(into.size(), size_t(end - next));
        if (ready > 0) std::memcpy(into.data(), next, ready);
        next += ready;
        into = into.subspan(ready);
        if (into.empty()) return;
        if (into.size() < buffer.size()) {
            Refill();
        } else { // long runs of bytes bypass the buffer
            size_t came = source->Read(into);
            waiting -= came;
            if (came < into.size()) throw EndOfData();
            return;
        }
    }
}

void Reader::Refill() {
    size_t wanted = size_t(std::min<uint64_t>(waiting, buffer.size()));
    size_t came = source->Read({buffer.data(), wanted});
    waiting = came < wanted ? 0 : waiting - came; // the source may have ended early
    next = buffer.data();
    end = next + came;
    if (came == 0) throw EndOfData();
}

std::vector<uint8_t> Reader::Bytes(size_t count) {
    if (count > Left()) throw EndOfData();
    std::vector<uint8_t> bytes(count);
    Bytes(std::span(bytes));
    return bytes;
}

void Reader::Skip(uint64_t count) {
    if (count > Left()) throw EndOfData();
    while (count > uint64_t(end - next)) {
        count -= uint64_t(end - next);
        Refill();
    }
    next += count;
}

} // namespace engine
