#include "engine/ui/Sprite.h"
#include "engine/graphics/Texture.h"

namespace engine {

std::shared_ptr<const Sprite> Sprite::Make(std::shared_ptr<Texture> texture, Vec4 border,
                                           float texelsPerUnit) {
    Rect all{0, 0, float(texture->Width()), float(texture->Height())};
    return std::make_shared<Sprite>(Sprite{std::move(texture), all, border, Vec2(0.5f), texelsPerUnit});
}

} // namespace engine
