#pragma once
#include <epoxy/gl.h>

#include "engine/maths/Vector.h"

namespace engine {

/// A picture into which the renderer draws.
struct GlPicture {
    IVec2 size{0};
    GLenum format = 0;
    int samples = 1;
    GLuint colour = 0, depth = 0, framebuffer = 0;

    GlPicture() = default;
    ~GlPicture() { Release(); }
    GlPicture(const GlPicture&) = delete;

    /// Makes it again if any of these has changed. Returns false if the graphics card has no room for it.
    bool Fit(IVec2 newSize, GLenum newFormat, int newSamples = 1, bool withDepth = false);
    void Release();
    /// Draws into it from now on.
    void Begin() const;
};

/// Sets whether OpenGL's errors are logged. Its other messages are left alone: if all were switched off and
/// on again, AMD's driver would wait each time for all programs that it is still making.
void TellErrors(bool tell);

} // namespace engine
