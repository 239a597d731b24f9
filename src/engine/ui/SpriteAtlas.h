#pragma once
#include "engine/maths/Bounds.h"

#include <memory>

namespace engine {

class Texture;
class TextureArray;

/// Gathers the textures of small sprites in the layers of one texture, so that they are drawn together.
class SpriteAtlas {
public:
    struct Place {
        int layer = -1; ///< −1: too large, repeating, or not readable; it is drawn by itself
        Rect area;      ///< in texture coordinates of the layer
    };
    /// Takes the texture in at the first call.
    static const Place& Find(const Texture& texture);
    static const std::shared_ptr<TextureArray>& Texture();
};

} // namespace engine
