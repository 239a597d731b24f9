#include "engine/core/Pool.h"

#include <algorithm>
#include <new>
#include <random>
#include <sanitizer/asan_interface.h>

namespace engine {
namespace {
constexpr size_t BlockSlots = 256;

uint64_t NextNumber() {
    // Starts at random, so that two runs of the game use different numbers, in case one is saved or sent.
    static uint64_t last = uint64_t(std::random_device{}()) << 20;
    return ++last;
}
} // namespace

Pool::Pool(size_t size, size_t alignment)
    : header(std::max(alignment, sizeof(uint64_t))),
      stride((header + size + alignment - 1) / alignment * alignment) {
    stride = std::max(stride, size_t(16));
}

void* Pool::Take() {
    if (free.empty()) {
        auto* block = static_cast<std::byte*>(
            ::operator new(BlockSlots* stride, std::align_val_t(std::max(header, size_t(16)))));
        for (size_t i = BlockSlots; i-- > 0;) {
            std::byte* slot = block + i * stride + header;
            reinterpret_cast<uint64_t*>(slot)[-1] = 0;
            free.push_back(slot);
        }
    }
    std::byte* slot = free.back();
    free.pop_back();
    reinterpret_cast<uint64_t*>(slot)[-1] = NextNumber();
    ASAN_UNPOISON_MEMORY_REGION(slot, stride - header);
    return slot;
}

void Pool::Release(Pooled& object) {
    void* slot = &object;
    Forget(object);
    object.~Pooled();
    Return(slot);
}

void Pool::Return(void* slot) {
    static_cast<uint64_t*>(slot)[-1] = 0;
    ASAN_POISON_MEMORY_REGION(slot, stride - header); // so that the address sanitiser reports any use
    free.push_back(static_cast<std::byte*>(slot));
}

} // namespace engine
