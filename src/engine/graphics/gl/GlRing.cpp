#include "engine/graphics/gl/GlRing.h"
#include "engine/tasks/Parallel.h"

#include <algorithm>
#include <cstring>

namespace engine {

GlRing::GlRing(size_t bytes) { Make(bytes); }

GlRing::~GlRing() {
    for (GLsync fence : fences) glDeleteSync(fence);
    for (GLsync fence : groups) glDeleteSync(fence);
    outgrown.push_back(buffer);
    glDeleteBuffers(GLsizei(outgrown.size()), outgrown.data());
}

void GlRing::Make(size_t bytes) {
    part = (bytes + 255) / 256 * 256;
    GLbitfield flags = GL_MAP_WRITE_BIT | GL_MAP_PERSISTENT_BIT | GL_MAP_COHERENT_BIT;
    glCreateBuffers(1, &buffer);
    made++;
    glNamedBufferStorage(buffer, GLsizeiptr(part * Frames), nullptr, flags);
    mapped = static_cast<std::byte*>(glMapNamedBufferRange(buffer, 0, GLsizeiptr(part * Frames), flags));
}

void GlRing::BeginFrame() {
    frame = (frame + 1) % Frames;
    used = 0;
    if (fences[frame]) {
        // Waits as long as it takes: if this memory were overwritten too early, shaders could read wrong
        // lengths, and their loops would never end.
        while (glClientWaitSync(fences[frame], GL_SYNC_FLUSH_COMMANDS_BIT, GLuint64(1'000'000'000)) ==
               GL_TIMEOUT_EXPIRED) {
        }
        glDeleteSync(fences[frame]);
        fences[frame] = nullptr;
    }
}

void GlRing::EndFrame() {
    fences[frame] = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    // OpenGL keeps a deleted buffer until the draws that read it are done.
    glDeleteBuffers(GLsizei(outgrown.size()), outgrown.data());
    outgrown.clear();
}

void GlRing::ListIsFull() {
    constexpr int Group = 12;
    constexpr size_t MostGroups = 3;
    if (++lists < Group) return;
    lists = 0;
    groups.push_back(glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0));
    if (groups.size() < MostGroups) return;
    while (glClientWaitSync(groups.front(), GL_SYNC_FLUSH_COMMANDS_BIT, GLuint64(1'000'000'000)) ==
           GL_TIMEOUT_EXPIRED) {
    }
    glDeleteSync(groups.front());
    groups.pop_front();
}

GlRing::Slice GlRing::Take(size_t bytes) {
    // Empty lists get memory as well, because shaders may not read from an unbound buffer.
    size_t size = std::max<size_t>(bytes, 16);
    if (used + size > part) {
        outgrown.push_back(buffer);
        Make(std::max(part * 2, size * 2));
        used = 0;
    }
    size_t at = frame * part + used;
    used = (used + size + 255) / 256 * 256;
    return {buffer, GLintptr(at), GLsizeiptr(size), mapped + at, made};
}

GlRing::Slice GlRing::Write(const void* data, size_t bytes) {
    Slice slice = Take(bytes);
    constexpr size_t Share = 256 << 10; // bytes that a worker copies at a time
    ParallelFor((bytes + Share - 1) / Share, [&](size_t i) {
        std::memcpy(slice.memory + i * Share, static_cast<const std::byte*>(data) + i * Share,
                    std::min(Share, bytes - i * Share));
    });
    return slice;
}

} // namespace engine
