#pragma once
#include <epoxy/gl.h>

#include "engine/maths/Vector.h"

namespace engine {

/// A picture that the renderer draws for itself.
struct GlPicture {
    IVec2 size{0};
    GLenum format = 0;
    int samples = 1;
    GLuint colour = 0, depth = 0, framebuffer = 0;

    GlPicture() = default;
    ~GlPicture() { Release(); }
    GlPicture(const GlPicture&) = delete;

    /// Makes it anew when something differs. False when there is no room.
    bool Fit(IVec2 newSize, GLenum newFormat, int newSamples = 1, bool withDepth = false);
    void Release();
    /// Draws into it from now on.
    void Begin() const;
};

/// Whether the log names OpenGL's errors. Switching off all its messages would be costly: each time, AMD's
/// driver waits for all programs that it is still working on.
void TellErrors(bool tell);

} // namespace engine
