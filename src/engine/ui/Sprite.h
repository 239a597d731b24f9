#pragma once
#include "engine/maths/Bounds.h"

#include <memory>

namespace engine {

class Texture;

/// A picture for the interface: a part of a texture, and how it stretches. Small ones are gathered into one
/// texture when they are drawn, so that they cost no draw calls of their own.
struct Sprite {
    std::shared_ptr<Texture> texture;
    Rect area;      ///< in texels
    Vec4 border{0}; ///< left, bottom, right, top: texels that keep their size in a sliced image
    Vec2 pivot{0.5f};
    float texelsPerUnit = 100; ///< for borders and tiles: 100 draws one texel as one canvas unit

    /// Makes a sprite of the whole texture.
    static std::shared_ptr<const Sprite> Make(std::shared_ptr<Texture> texture, Vec4 border = Vec4(0),
                                              float texelsPerUnit = 100);
};

} // namespace engine
