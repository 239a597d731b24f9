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
        /// The number of the ring's buffer, from 1. Unlike OpenGL's names, it is never used again.
        uint32_t made = 0;
    };

    explicit GlRing(size_t bytes);
    ~GlRing();
    GlRing(const GlRing&) = delete;

    void BeginFrame(); ///< waits when the GPU is three frames behind
    void EndFrame();
    /// For software rendering: must be called whenever a list of draws has gone to the driver, which fills
    /// pixels while the next list is prepared. If 64 lists were ever waiting, the driver would from then on
    /// finish each list before it accepts the next one. So this waits before there are that many.
    void ListIsFull();

    /// Returns memory for the caller to fill from its beginning to its end. Reading it is slow.
    Slice Take(size_t bytes);
    /// Copies the data into memory that is valid until the frame ends.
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
    int lists = 0;                ///< number of lists since the last fence in `groups`
    std::deque<GLsync> groups;
};

} // namespace engine
