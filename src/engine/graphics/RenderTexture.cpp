#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/FrameContents.h"
#include "engine/graphics/Graphics.h"

namespace engine {
namespace {

TextureInfo TextureInfoOf(const RenderTextureInfo& info) {
    TextureInfo result;
    result.width = info.width;
    result.height = info.height;
    result.format = info.format;
    result.filter = info.filter;
    result.wrap = info.wrap;
    result.mips = info.mips;
    result.anisotropy = info.anisotropy;
    result.keep = false;
    return result;
}

void Paint(FrameContents::Paint paint) {
    if (Graphics::Drawing()) FrameContents::Current().paints.push_back(std::move(paint));
}

} // namespace

RenderTexture::RenderTexture(std::string name, const RenderTextureInfo& info)
    : Texture(std::move(name), TextureInfoOf(info), Kind::Flat) {}

// The operations keep their target alive until they run.
void RenderTexture::Clear(Vec4 value) {
    Paint({.kind = FrameContents::Paint::Kind::Clear, .target = shared_from_this(), .value = value});
}

void RenderTexture::Copy(std::shared_ptr<Texture> from) {
    Paint(
        {.kind = FrameContents::Paint::Kind::Copy, .target = shared_from_this(), .source = std::move(from)});
}

void RenderTexture::Copy(std::shared_ptr<Texture> from, const Material& through, int pass) {
    Paint({.kind = FrameContents::Paint::Kind::Copy,
           .target = shared_from_this(),
           .source = std::move(from),
           .material = std::make_shared<Material>(through),
           .pass = pass});
}

void RenderTexture::Draw(std::shared_ptr<Mesh> mesh, const Material& material, const Mat4& toPicture,
                         int pass) {
    Paint({.kind = FrameContents::Paint::Kind::Draw,
           .target = shared_from_this(),
           .material = std::make_shared<Material>(material),
           .mesh = std::move(mesh),
           .matrix = toPicture,
           .pass = pass});
}

void RenderTexture::MakeMips() {
    Paint({.kind = FrameContents::Paint::Kind::MakeMips, .target = shared_from_this()});
}

} // namespace engine
