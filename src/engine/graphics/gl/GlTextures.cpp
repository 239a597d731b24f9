#include "engine/graphics/gl/GlTextures.h"
#include "engine/core/Log.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/gl/GlPicture.h"

#include <algorithm>
#include <bit>

namespace engine {
namespace {

struct Layout {
    GLenum internal, format, type;
};
Layout LayoutOf(TextureFormat format) {
    switch (format) {
    case TextureFormat::Colour:
        return {GL_SRGB8_ALPHA8, GL_RGBA, GL_UNSIGNED_BYTE};
    case TextureFormat::R8:
        return {GL_R8, GL_RED, GL_UNSIGNED_BYTE};
    case TextureFormat::RG8:
        return {GL_RG8, GL_RG, GL_UNSIGNED_BYTE};
    case TextureFormat::RGBA8:
        return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
    case TextureFormat::R16F:
        return {GL_R16F, GL_RED, GL_HALF_FLOAT};
    case TextureFormat::RG16F:
        return {GL_RG16F, GL_RG, GL_HALF_FLOAT};
    case TextureFormat::RGBA16F:
        return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT};
    case TextureFormat::R32F:
        return {GL_R32F, GL_RED, GL_FLOAT};
    case TextureFormat::RG32F:
        return {GL_RG32F, GL_RG, GL_FLOAT};
    case TextureFormat::RGBA32F:
        return {GL_RGBA32F, GL_RGBA, GL_FLOAT};
    }
    return {};
}

/// Returns a small texture of the same kind. Sizes that are powers of two stay so, because some drivers treat
/// them as a kind of their own. The number of layers isn't read, as the main thread may be changing it.
TextureInfo Small(const TextureInfo& info) {
    auto small = [](int size) { return size <= 4 ? size : std::has_single_bit(unsigned(size)) ? 4 : 5; };
    return {
        .width = small(info.width), .height = small(info.height), .format = info.format, .mips = info.mips};
}

int Mips(const TextureInfo& info) {
    return info.mips ? std::bit_width(unsigned(std::max(info.width, info.height))) : 1;
}

} // namespace

std::pair<GLenum, GLenum> GlTextures::Transfer(TextureFormat format) {
    Layout layout = LayoutOf(format);
    return {layout.format, layout.type};
}

GlTextures::GlTextures(bool withTexels) : withTexels(withTexels), anisotropic(!Graphics::Software()) {
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glCreateTextures(GL_TEXTURE_2D, 1, &white);
    glTextureStorage2D(white, 1, GL_RGBA8, 1, 1);
    glClearTexImage(white, 0, GL_RGBA, GL_UNSIGNED_BYTE, "\xff\xff\xff\xff");
}

GlTextures::~GlTextures() {
    for (GlTexture& texture : textures) Release(texture);
    glDeleteTextures(1, &white);
    for (Sampling& sampling : samplers) glDeleteSamplers(1, &sampling.sampler);
}

void GlTextures::Lend(const Texture& texture, GLuint picture) {
    if (texture.Slot() >= textures.size()) textures.resize(texture.Slot() + 64);
    Release(textures[texture.Slot()]);
    textures[texture.Slot()] = {texture.Number(), picture, 0, texture.Info().layers, false, true};
}

void GlTextures::Release(GlTexture& texture) {
    if (!texture.lent) glDeleteTextures(1, &texture.texture);
    glDeleteFramebuffers(1, &texture.framebuffer);
    texture = {};
}

void GlTextures::Remove(GraphicsObject::Ended ended) {
    if (ended.slot < textures.size() && textures[ended.slot].number == ended.number)
        Release(textures[ended.slot]);
}

GLuint GlTextures::Find(const Texture& texture) {
    const GlTexture& found = Get(texture);
    return found.failed ? white : found.texture;
}

GlTextures::GlTexture& GlTextures::Get(const Texture& texture) {
    if (texture.Slot() >= textures.size()) textures.resize(texture.Slot() + 64);
    GlTexture& known = textures[texture.Slot()];
    bool isNew = known.number != texture.Number();
    if (isNew) {
        Release(known);
        known.number = texture.Number();
    }
    if (withTexels ? known.layers != texture.Info().layers : isNew) Make(known, texture);
    // `const_cast` only serves to take the changes, which belong to the back end.
    if (withTexels && !known.failed && (isNew || texture.Changed()))
        Upload(known, const_cast<Texture&>(texture), isNew);
    return known;
}

void GlTextures::Make(GlTexture& to, const Texture& texture) {
    const TextureInfo info = withTexels ? texture.Info() : Small(texture.Info());
    GLuint old = to.texture;
    int oldLayers = to.layers;
    to.layers = info.layers;
    while (glGetError() != GL_NO_ERROR) {
    }                  // earlier errors aren't this texture's fault
    TellErrors(false); // logged below, with the texture's name
    GLenum internal = LayoutOf(info.format).internal;
    if (texture.GetKind() == Texture::Kind::Array) {
        glCreateTextures(GL_TEXTURE_2D_ARRAY, 1, &to.texture);
        glTextureStorage3D(to.texture, Mips(info), internal, info.width, info.height, info.layers);
    } else {
        glCreateTextures(GL_TEXTURE_2D, 1, &to.texture);
        glTextureStorage2D(to.texture, Mips(info), internal, info.width, info.height);
    }
    to.failed = glGetError() != GL_NO_ERROR;
    TellErrors(true);
    if (to.failed) {
        LogErrorOnce(Format("There is no room on the graphics card for the texture {} ({} x {} x {}).",
                            texture.name, info.width, info.height, info.layers));
        glDeleteTextures(1, &to.texture);
        to.texture = 0;
    } else {
        glClearTexImage(to.texture, 0, LayoutOf(info.format).format, LayoutOf(info.format).type, nullptr);
        if (old) {
            glCopyImageSubData(old, GL_TEXTURE_2D_ARRAY, 0, 0, 0, 0, to.texture, GL_TEXTURE_2D_ARRAY, 0, 0, 0,
                               0, info.width, info.height, std::min(oldLayers, info.layers));
        }
    }
    if (old) glDeleteTextures(1, &old);
}

void GlTextures::Upload(const GlTexture& to, Texture& texture, bool whole) {
    const TextureInfo& info = texture.Info();
    Layout layout = LayoutOf(info.format);
    size_t texel = size_t(BytesPerTexel(info.format));
    auto changes = texture.TakeChanges();
    if (whole && info.keep) { // an earlier renderer may have taken some of the changes
        changes.clear();
        for (int layer = 0; layer < info.layers; layer++)
            changes.push_back({0, 0, info.width, info.height, layer, {}});
    }
    if (changes.empty()) return;
    for (const Texture::Change& change : changes) {
        const std::byte* texels = change.texels.data();
        if (change.texels.empty()) {
            glPixelStorei(GL_UNPACK_ROW_LENGTH, info.width);
            texels = texture.Texels(change.layer).data() +
                     (size_t(change.y) * size_t(info.width) + size_t(change.x)) * texel;
        }
        if (texture.GetKind() == Texture::Kind::Array) {
            glTextureSubImage3D(to.texture, 0, change.x, change.y, change.layer, change.width, change.height,
                                1, layout.format, layout.type, texels);
        } else {
            glTextureSubImage2D(to.texture, 0, change.x, change.y, change.width, change.height, layout.format,
                                layout.type, texels);
        }
        glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    }
    if (info.mips) glGenerateTextureMipmap(to.texture);
}

GLuint GlTextures::Sampler(const TextureInfo& info) {
    const GraphicsSettings& settings = CurrentGraphicsSettings();
    bool mips = info.mips;
    int anisotropy = !mips ? 1
                     : settings.forceAnisotropy && info.filter != TextureFilter::Point
                         ? std::max(info.anisotropy, 8)
                         : info.anisotropy;
    if (!anisotropic) anisotropy = 1;
    int limit = mips ? settings.textureMipLimit : 0;
    uint32_t key = uint32_t(info.filter) | uint32_t(info.wrap) << 2 | uint32_t(mips) << 3 |
                   uint32_t(limit) << 4 | uint32_t(anisotropy) << 8;
    for (const Sampling& sampling : samplers) {
        if (sampling.key == key) return sampling.sampler;
    }
    GLuint sampler;
    glCreateSamplers(1, &sampler);
    bool point = info.filter == TextureFilter::Point;
    GLint smaller = point   ? (mips ? GL_NEAREST_MIPMAP_NEAREST : GL_NEAREST)
                    : !mips ? GL_LINEAR
                    : info.filter == TextureFilter::Trilinear ? GL_LINEAR_MIPMAP_LINEAR
                                                              : GL_LINEAR_MIPMAP_NEAREST;
    GLint wrap = info.wrap == TextureWrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glSamplerParameteri(sampler, GL_TEXTURE_MIN_FILTER, smaller);
    glSamplerParameteri(sampler, GL_TEXTURE_MAG_FILTER, point ? GL_NEAREST : GL_LINEAR);
    glSamplerParameteri(sampler, GL_TEXTURE_WRAP_S, wrap);
    glSamplerParameteri(sampler, GL_TEXTURE_WRAP_T, wrap);
    glSamplerParameterf(sampler, GL_TEXTURE_MIN_LOD, float(limit));
    if (anisotropy > 1) glSamplerParameterf(sampler, GL_TEXTURE_MAX_ANISOTROPY_EXT, float(anisotropy));
    samplers.push_back({key, sampler});
    return sampler;
}

GLuint GlTextures::Framebuffer(const RenderTexture& texture) {
    GlTexture& target = Get(texture);
    if (target.framebuffer || target.failed) return target.framebuffer;
    glCreateFramebuffers(1, &target.framebuffer);
    glNamedFramebufferTexture(target.framebuffer, GL_COLOR_ATTACHMENT0, target.texture, 0);
    return target.framebuffer;
}

} // namespace engine
