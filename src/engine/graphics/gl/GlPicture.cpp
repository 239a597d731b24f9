#include "engine/graphics/gl/GlPicture.h"
#include "engine/core/Log.h"

namespace engine {

void GlPicture::Release() {
    glDeleteFramebuffers(1, &framebuffer);
    glDeleteTextures(1, &colour);
    glDeleteTextures(1, &depth);
    colour = depth = framebuffer = 0;
    size = IVec2(0);
}

bool GlPicture::Fit(IVec2 newSize, GLenum newFormat, int newSamples, bool withDepth) {
    newSize = glm::max(newSize, IVec2(1));
    if (size == newSize && format == newFormat && samples == newSamples && (depth != 0) == withDepth)
        return framebuffer != 0;
    Release();
    size = newSize;
    format = newFormat;
    samples = newSamples;
    while (glGetError() != GL_NO_ERROR) {
    }
    TellErrors(false); // a failure is logged below
    glCreateFramebuffers(1, &framebuffer);
    auto make = [&](GLuint& texture, GLenum kind, GLenum attachment) {
        glCreateTextures(samples > 1 ? GL_TEXTURE_2D_MULTISAMPLE : GL_TEXTURE_2D, 1, &texture);
        if (samples > 1)
            glTextureStorage2DMultisample(texture, samples, kind, size.x, size.y, GL_TRUE);
        else
            glTextureStorage2D(texture, 1, kind, size.x, size.y);
        glNamedFramebufferTexture(framebuffer, attachment, texture, 0);
    };
    make(colour, format, GL_COLOR_ATTACHMENT0);
    if (withDepth) make(depth, GL_DEPTH_COMPONENT32F, GL_DEPTH_ATTACHMENT);
    bool fits = glGetError() == GL_NO_ERROR;
    TellErrors(true);
    if (fits && glCheckNamedFramebufferStatus(framebuffer, GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE)
        return true;
    LogErrorOnce(Format("There is no room on the graphics card for a picture of {} x {}.", size.x, size.y));
    glDeleteFramebuffers(1, &framebuffer);
    framebuffer = 0;
    return false;
}

void TellErrors(bool tell) {
    glDebugMessageControl(GL_DEBUG_SOURCE_API, GL_DEBUG_TYPE_ERROR, GL_DONT_CARE, 0, nullptr, tell);
}

void GlPicture::Begin() const {
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glViewport(0, 0, size.x, size.y);
}

} // namespace engine
