#include "engine/graphics/Graphics.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/TextureArray.h"

#include <cstring>
#include <stdexcept>
#include <utility>

namespace engine {

int BytesPerTexel(TextureFormat format) {
    switch (format) {
    case TextureFormat::R8:
        return 1;
    case TextureFormat::RG8:
    case TextureFormat::R16F:
        return 2;
    case TextureFormat::Colour:
    case TextureFormat::RGBA8:
    case TextureFormat::RG16F:
    case TextureFormat::R32F:
        return 4;
    case TextureFormat::RGBA16F:
    case TextureFormat::RG32F:
        return 8;
    case TextureFormat::RGBA32F:
        return 16;
    }
    return 4;
}

namespace {

size_t LayerBytes(const TextureInfo& info) {
    return size_t(info.width) * size_t(info.height) * size_t(BytesPerTexel(info.format));
}

std::shared_ptr<Texture> Plain(const char* name, std::array<uint8_t, 4> texel) {
    return std::make_shared<Texture>(name, TextureInfo{}, std::as_bytes(std::span(texel)));
}

} // namespace

Texture::Texture(std::string name, const TextureInfo& info, Kind kind)
    : GraphicsObject(std::move(name)), info(info), kind(kind) {
    if (info.width < 1 || info.height < 1 || info.layers < 1)
        throw std::invalid_argument("A texture needs a size: " + this->name);
}

Texture::Texture(std::string name, const TextureInfo& info, std::span<const std::byte> texels)
    : Texture(std::move(name), info, Kind::Flat) {
    if (!texels.empty()) SetTexels(0, 0, info.width, info.height, texels);
}

namespace {
TextureInfo Sized(TextureInfo info, const Picture& picture) {
    info.width = picture.width;
    info.height = picture.height;
    return info;
}
} // namespace

Texture::Texture(std::string name, const Picture& picture, TextureInfo info)
    : Texture(std::move(name), Sized(info, picture), std::as_bytes(std::span(picture.bytes))) {}

Texture::~Texture() = default;

TextureInfo Texture::ForPictures() {
    TextureInfo info;
    info.format = TextureFormat::Colour;
    info.filter = TextureFilter::Trilinear;
    info.wrap = TextureWrap::Repeat;
    info.mips = true;
    info.keep = false;
    return info;
}

void Texture::SetTexels(int x, int y, int width, int height, std::span<const std::byte> texels, int layer) {
    size_t texel = size_t(BytesPerTexel(info.format)), row = size_t(width) * texel;
    if (x < 0 || y < 0 || width < 1 || height < 1 || x + width > info.width || y + height > info.height ||
        layer < 0 || layer >= info.layers || texels.size() != row * size_t(height)) {
        throw std::out_of_range("Texels outside of the texture " + name);
    }
    if (!info.keep) {
        if (Graphics::Drawing())
            changes.push_back({x, y, width, height, layer, {texels.begin(), texels.end()}});
        return;
    }
    std::byte* to = Kept(layer).data() + (size_t(y) * size_t(info.width) + size_t(x)) * texel;
    for (int line = 0; line < height; line++, to += size_t(info.width) * texel) {
        std::memcpy(to, texels.data() + size_t(line) * row, row);
    }
    // Changes wait until the back end next needs the texture. So that they don't pile up, one that begins at
    // the same corner as an earlier one joins it. Once 64 are waiting, each further one joins the first on
    // its layer.
    for (Change& change : changes) {
        if (change.layer != layer || (changes.size() < 64 && (change.x != x || change.y != y))) continue;
        int right = std::max(change.x + change.width, x + width),
            top = std::max(change.y + change.height, y + height);
        change.x = std::min(change.x, x);
        change.y = std::min(change.y, y);
        change.width = right - change.x;
        change.height = top - change.y;
        return;
    }
    changes.push_back({x, y, width, height, layer, {}});
}

std::span<const std::byte> Texture::Texels(int layer) const {
    if (!info.keep) return {};
    return Kept(layer);
}

std::vector<std::byte>& Texture::Kept(int layer) const {
    if (kept.size() < size_t(info.layers)) kept.resize(size_t(info.layers));
    if (kept[size_t(layer)].empty()) kept[size_t(layer)].resize(LayerBytes(info));
    return kept[size_t(layer)];
}

std::vector<Texture::Change> Texture::TakeChanges() { return std::exchange(changes, {}); }

bool TextureArray::Grow(int layers) {
    if (layers > MostLayers) return false;
    info.layers = std::max(info.layers, layers);
    return true;
}

const std::shared_ptr<Texture>& Texture::White() {
    static auto texture = Plain("white", {255, 255, 255, 255});
    return texture;
}
const std::shared_ptr<Texture>& Texture::Black() {
    static auto texture = Plain("black", {0, 0, 0, 255});
    return texture;
}
const std::shared_ptr<Texture>& Texture::Clear() {
    static auto texture = Plain("clear", {0, 0, 0, 0});
    return texture;
}
const std::shared_ptr<Texture>& Texture::FlatNormal() {
    static auto texture = Plain("flat normal", {128, 128, 255, 255});
    return texture;
}

} // namespace engine
