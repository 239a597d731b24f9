#include "engine/ui/SpriteAtlas.h"
#include "engine/graphics/TextureArray.h"
#include "engine/maths/Scalar.h"

#include <cstring>
#include <unordered_map>
#include <vector>

namespace engine {
namespace {

constexpr int LayerSize = 2048;
constexpr int LargestSide = 512;
// The width of the margin round each sprite, in texels. It repeats the sprite's outermost texels, so that
// neighbours don't mix in the smaller mip levels. Eight are enough for three levels.
constexpr int Margin = 8;

struct Shelf {
    int layer, bottom, height, used;
};

struct State {
    std::unordered_map<uint64_t, SpriteAtlas::Place> places; // by the texture's number
    std::vector<Shelf> shelves;
    int top = 0;
    std::shared_ptr<TextureArray> texture =
        std::make_shared<TextureArray>("sprites", TextureInfo{.width = LayerSize,
                                                              .height = LayerSize,
                                                              .format = TextureFormat::RGBA8,
                                                              .filter = TextureFilter::Trilinear,
                                                              .mips = true});
};
State& Get() {
    static auto* state = new State;
    return *state;
}

Shelf* FindShelf(int width, int height) {
    State& state = Get();
    for (Shelf& shelf : state.shelves) {
        if (shelf.height >= height && shelf.height <= height * 3 / 2 && shelf.used + width <= LayerSize)
            return &shelf;
    }
    int layer = state.texture->Layers() - 1;
    if (state.top + height > LayerSize) {
        if (!state.texture->Grow(++layer + 1)) return nullptr;
        state.top = 0;
    }
    state.shelves.push_back({layer, state.top, height, 0});
    state.top += height;
    return &state.shelves.back();
}

// Returns the texture's texels with a margin round them that fills this width and height.
std::vector<uint8_t> WithMargin(const Texture& texture, int width, int height) {
    std::vector<uint8_t> texels(size_t(width) * size_t(height) * 4);
    const std::byte* from = texture.Texels().data();
    for (int y = 0; y < height; y++) {
        int row = Clamp(y - Margin, 0, texture.Height() - 1);
        for (int x = 0; x < width; x++) {
            int column = Clamp(x - Margin, 0, texture.Width() - 1);
            std::memcpy(&texels[(size_t(y) * size_t(width) + size_t(x)) * 4],
                        from + (size_t(row) * size_t(texture.Width()) + size_t(column)) * 4, 4);
        }
    }
    return texels;
}

bool CanGather(const Texture& texture) {
    const TextureInfo& info = texture.Info();
    return (info.format == TextureFormat::RGBA8 || info.format == TextureFormat::Colour) &&
           info.wrap == TextureWrap::Clamp && info.filter != TextureFilter::Point &&
           info.width <= LargestSide && info.height <= LargestSide && !texture.Texels().empty();
}

} // namespace

const SpriteAtlas::Place& SpriteAtlas::Find(const engine::Texture& texture) {
    auto [found, isNew] = Get().places.try_emplace(texture.Number());
    Place& place = found->second;
    if (!isNew || !CanGather(texture)) return place;
    int width = (texture.Width() + 2 * Margin + 7) / 8 * 8,
        height = (texture.Height() + 2 * Margin + 7) / 8 * 8;
    Shelf* shelf = FindShelf(width, height);
    if (!shelf) return place;
    Get().texture->SetTexels<uint8_t>(shelf->used, shelf->bottom, width, height,
                                      WithMargin(texture, width, height), shelf->layer);
    place.layer = shelf->layer;
    place.area = {float(shelf->used + Margin) / LayerSize, float(shelf->bottom + Margin) / LayerSize,
                  float(texture.Width()) / LayerSize, float(texture.Height()) / LayerSize};
    shelf->used += width;
    return place;
}

const std::shared_ptr<TextureArray>& SpriteAtlas::Texture() { return Get().texture; }

} // namespace engine
