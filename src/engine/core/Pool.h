#pragma once
#include "engine/core/Ref.h"
#include <vector>

namespace engine {

/// Memory for pooled objects of one type, in blocks of 256 that are never given back. Main thread only.
class Pool {
public:
    Pool(size_t size, size_t alignment);

    /// A free slot with a fresh number; the caller constructs the object in it.
    void* Take();
    /// References to the object read as none from now on; it can still be used by those who hold a pointer.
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
