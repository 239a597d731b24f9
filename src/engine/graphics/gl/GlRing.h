#pragma once
#include <epoxy/gl.h>

#include <array>
#include <cstddef>
#include <deque>
#include <vector>

namespace engine {

/// Memory for what changes every frame: written once, read by the GPU, and reused three frames later.
class GlRing {
public:
    struct Slice {
        GLuint buffer = 0;
        GLintptr offset = 0;
        GLsizeiptr size = 0;
        std::byte* memory = nullptr;
        uint32_t made = 0; ///< which of its buffers it is, from 1: names of ended ones come again
    };

    explicit GlRing(size_t bytes);
    ~GlRing();
    GlRing(const GlRing&) = delete;

    void BeginFrame(); ///< waits when the GPU is three frames behind
    void EndFrame();
    /// Where the processor draws: called whenever a list of draws has gone to the driver, which fills pixels
    /// while the next one grows. Once 64 of them have waited, that is lost for good: from then on the driver
    /// waits for each list before it begins the next. So there are never that many.
    void ListIsFull();

    /// Room for the caller to fill in, from its beginning to its end: reading it is slow.
    Slice Take(size_t bytes);
    /// Copies the data in; valid until the frame ends.
    Slice Write(const void* data, size_t bytes);
    template <class T, class A> Slice Write(const std::vector<T, A>& list) {
        return Write(list.data(), list.size() * sizeof(T));
    }

private:
    static constexpr size_t Frames = 3;
    void Make(size_t bytes);

    GLuint buffer = 0;
    uint32_t made = 0;
    std::byte* mapped = nullptr;
    size_t part = 0, used = 0, frame = 0;
    std::array<GLsync, Frames> fences{};
    std::vector<GLuint> outgrown; // still read by this frame's draws
    int lists = 0;                ///< since the last of these fences
    std::deque<GLsync> groups;
};

} // namespace engine
