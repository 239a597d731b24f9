#include "engine/graphics/DataBuffer.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>
#include <utility>

namespace engine {

void DataBuffer::Write(size_t offset, std::span<const std::byte> bytes) {
    if (bytes.empty()) return;
    if (offset > data.size() || bytes.size() > data.size() - offset) {
        throw std::out_of_range("Records outside of the buffer " + name);
    }
    std::memcpy(data.data() + offset, bytes.data(), bytes.size());
    bool first = changed.first == changed.end;
    changed.first = first ? offset : std::min(changed.first, offset);
    changed.end = std::max(changed.end, offset + bytes.size());
}

DataBuffer::Range DataBuffer::TakeChange() { return std::exchange(changed, {}); }

} // namespace engine
