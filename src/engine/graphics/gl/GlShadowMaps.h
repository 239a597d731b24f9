#pragma once
#include <epoxy/gl.h>

namespace engine {

/// Equal depth maps seen from lights, in one texture.
class GlShadowMaps {
public:
    GlShadowMaps();
    ~GlShadowMaps();
    GlShadowMaps(const GlShadowMaps&) = delete;

    /// Makes them anew when something differs; false then. `coarse`: half the memory, enough for a light from
    /// afar.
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
