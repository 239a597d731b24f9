#include "engine/core/Writer.h"

#include <bit>

namespace engine {

static_assert(std::endian::native == std::endian::little, "Values are copied as they lie in memory.");

void Writer::Text(std::string_view text) {
    size_t length = text.size();
    for (; length >= 128; length >>= 7) Byte(uint8_t(length | 128));
    Byte(uint8_t(length));
    Bytes({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

void Writer::Bytes(std::span<const uint8_t> bytes) {
    if (sink && bytes.size() >= BlockSize) {
        Flush();
        sink->Write(bytes);
        return;
    }
    buffer.insert(buffer.end(), bytes.begin(), bytes.end());
    if (sink && buffer.size() >= BlockSize) Flush();
}

void Writer::Flush() {
    if (!sink) return;
    sink->Write(buffer);
    buffer.clear();
}

} // namespace engine
