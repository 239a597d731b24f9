#pragma once
#include "engine/graphics/Texture.h"

namespace engine {

/// Pictures of the same size in one texture. Shaders choose one by its number.
class TextureArray final : public Texture {
public:
    static constexpr int MostLayers = 2048;

    TextureArray(std::string name, const TextureInfo& info) : Texture(std::move(name), info, Kind::Array) {}

    int Layers() const { return info.layers; }
    /// Adds layers until there are this many. The old ones keep their texels, which are copied on the GPU.
    /// Returns false if there would be too many.
    [[nodiscard]] bool Grow(int layers);
};

} // namespace engine
