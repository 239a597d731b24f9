#pragma once
#include "engine/graphics/GraphicsObject.h"
#include "engine/graphics/RenderTexture.h"

#include <epoxy/gl.h>

namespace engine {

/// The textures on the GPU, and the ways to sample them.
class GlTextures {
public:
    /// Without texels they are empty, small ones of the same kinds, and nothing of the game's is touched.
    explicit GlTextures(bool withTexels);
    ~GlTextures();
    const bool withTexels;
    /// Software drivers walk over every texel that a pixel covers: at a horizon one frame can take minutes.
    bool anisotropic;

    /// The texture as it is now, uploaded where it changed. One that can't be made is named once and shows
    /// white.
    GLuint Find(const Texture& texture);
    /// Lets a texture without texels stand for one of the renderer's own pictures.
    void Lend(const Texture& texture, GLuint picture);
    void Remove(GraphicsObject::Ended ended);

    /// How a texture is sampled under the current settings.
    GLuint Sampler(const TextureInfo& info);

    /// A framebuffer that draws into the texture.
    GLuint Framebuffer(const RenderTexture& texture);

    /// The format and type in which texels come and go.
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
    std::vector<GlTexture> textures; // by slot
    std::vector<Sampling> samplers;
};

} // namespace engine
