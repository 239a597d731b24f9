#pragma once
#include "engine/graphics/GraphicsObject.h"
#include "engine/graphics/RenderTexture.h"

#include <epoxy/gl.h>

namespace engine {

/// The textures on the GPU, and the ways to sample them.
class GlTextures {
public:
    /// If `withTexels` is false, all textures are small and empty, but have the same formats. The game's
    /// textures are then never touched.
    explicit GlTextures(bool withTexels);
    ~GlTextures();
    const bool withTexels;
    /// Whether textures may be filtered anisotropically. Software drivers would read every texel under a
    /// pixel: near a horizon, one frame could take minutes.
    bool anisotropic;

    /// Returns the texture as it is now, after uploading what has changed. A texture that can't be made is
    /// logged once, and drawn white.
    GLuint Find(const Texture& texture);
    /// Makes a texture show a picture that the renderer owns.
    void Lend(const Texture& texture, GLuint picture);
    void Remove(GraphicsObject::Ended ended);

    /// Returns the sampler for textures of this kind, under the current settings.
    GLuint Sampler(const TextureInfo& info);

    /// A framebuffer that draws into the texture.
    GLuint Framebuffer(const RenderTexture& texture);

    /// Returns OpenGL's format and type for uploading and reading texels.
    static std::pair<GLenum, GLenum> Transfer(TextureFormat format);

private:
    struct GlTexture {
        uint64_t number = 0;
        GLuint texture = 0, framebuffer = 0;
        int layers = 0;
        bool failed = false, lent = false;
    };
    struct Sampling {
        uint32_t key;
        GLuint sampler;
    };
    GlTexture& Get(const Texture& texture);
    void Make(GlTexture& to, const Texture& texture);
    void Upload(const GlTexture& to, Texture& texture, bool whole);
    void Release(GlTexture& texture);

    GLuint white = 0;
    std::vector<GlTexture> textures; // by `GraphicsObject::Slot`
    std::vector<Sampling> samplers;
};

} // namespace engine
