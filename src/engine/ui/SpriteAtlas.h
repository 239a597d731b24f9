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
        /// −1 if the texture is drawn by itself: because it is too large, repeats or can't be read, for
        /// example.
        int layer = -1;
        Rect area; ///< in texture coordinates of the layer
    };
    /// Returns where a texture lies. The first call for a texture adds it.
    static const Place& Find(const Texture& texture);
    static const std::shared_ptr<TextureArray>& Texture();
};

} // namespace engine
