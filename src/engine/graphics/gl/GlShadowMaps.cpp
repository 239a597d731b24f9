#include "engine/graphics/gl/GlShadowMaps.h"

namespace engine {

GlShadowMaps::GlShadowMaps() {
    glCreateFramebuffers(1, &framebuffer);
    glCreateSamplers(1, &sampler);
    glSamplerParameteri(sampler, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glSamplerParameteri(sampler, GL_TEXTURE_COMPARE_FUNC, GL_GEQUAL); // depth is reversed
    glSamplerParameteri(sampler, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glSamplerParameteri(sampler, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glSamplerParameteri(sampler, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

GlShadowMaps::~GlShadowMaps() {
    glDeleteSamplers(1, &sampler);
    glDeleteFramebuffers(1, &framebuffer);
    glDeleteTextures(1, &texture);
}

bool GlShadowMaps::Fit(int newSize, int newLayers, bool newCoarse) {
    if (size == newSize && layers == newLayers && coarse == newCoarse) return true;
    size = newSize;
    layers = newLayers;
    coarse = newCoarse;
    glDeleteTextures(1, &texture);
    glCreateTextures(GL_TEXTURE_2D_ARRAY, 1, &texture);
    glTextureStorage3D(texture, 1, coarse ? GL_DEPTH_COMPONENT16 : GL_DEPTH_COMPONENT32F, size, size, layers);
    return false;
}

void GlShadowMaps::Begin(int layer) {
    glNamedFramebufferTextureLayer(framebuffer, GL_DEPTH_ATTACHMENT, texture, 0, layer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glViewport(0, 0, size, size);
    glClear(GL_DEPTH_BUFFER_BIT);
}

void GlShadowMaps::Bind(GLuint unit) const {
    glBindTextureUnit(unit, texture);
    glBindSampler(unit, sampler);
}

} // namespace engine
