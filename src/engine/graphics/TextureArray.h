#pragma once
#include "engine/graphics/Texture.h"

namespace engine {

/// Equal pictures in one texture, chosen by number in the shader. At most 2,048 layers on common machines.
class TextureArray final : public Texture {
public:
    static constexpr int MostLayers = 2048;

    TextureArray(std::string name, const TextureInfo& info) : Texture(std::move(name), info, Kind::Array) {}

    int Layers() const { return info.layers; }
    /// More layers: the old ones keep their texels, copied on the GPU. False when there would be too many.
    [[nodiscard]] bool Grow(int layers);
};

} // namespace engine
