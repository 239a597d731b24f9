#pragma once
#include <epoxy/gl.h>

namespace engine {

/// Shadow maps of the same size, in one texture.
class GlShadowMaps {
public:
    GlShadowMaps();
    ~GlShadowMaps();
    GlShadowMaps(const GlShadowMaps&) = delete;

    /// Makes the maps again if something differs, and then returns false. `coarse` depths take half the
    /// memory, and are precise enough for the sun with software rendering.
    bool Fit(int size, int layers, bool coarse = false);
    int Layers() const { return layers; }
    /// Clears a map and draws into it from now on.
    void Begin(int layer);
    void Bind(GLuint unit) const;

private:
    GLuint texture = 0, framebuffer = 0, sampler = 0;
    int size = 0, layers = 0;
    bool coarse = false;
};

} // namespace engine
