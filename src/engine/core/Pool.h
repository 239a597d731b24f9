#pragma once
#include "engine/core/Ref.h"
#include <vector>

namespace engine {

/// Memory for pooled objects of one type, in blocks of 256 that are never freed. Main thread only.
class Pool {
public:
    Pool(size_t size, size_t alignment);

    /// Returns a free slot with a new number; the caller constructs the object in it.
    void* Take();
    /// Makes every `Ref` to the object read as null from now on. Pointers to it can still be used until
    /// `Release`.
    static void Forget(Pooled& object) { Pooled::Slot(&object) = 0; }
    /// Destroys the object and frees its slot.
    void Release(Pooled& object);
    /// Frees a slot whose object could not be constructed.
    void Return(void* slot);

private:
    size_t header, stride;
    std::vector<std::byte*> free;
};

} // namespace engine
