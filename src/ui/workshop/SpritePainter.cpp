#include "ui/workshop/SpritePainter.h"
#include "engine/graphics/Texture.h"

Colour SpritePainter::Over(Colour top, float topAlpha, Colour below, float belowAlpha) {
    float rest = (1 - topAlpha) * belowAlpha, alpha = topAlpha + rest;
    if (alpha <= 0) return below.WithAlpha(0);
    return Lerp(below, top, topAlpha / alpha).WithAlpha(alpha);
}

void SpritePainter::Canvas::Add(const Colour& colour) { texels.push_back(ColourBytes(colour)); }

std::shared_ptr<Sprite> SpritePainter::Canvas::Finish(std::string name, Vec4 border) const {
    TextureInfo info{.width = width, .height = height};
    auto texture = std::make_shared<Texture>(std::move(name), info, std::as_bytes(std::span(texels)));
    Rect all{0, 0, float(width), float(height)};
    return std::make_shared<Sprite>(
        Sprite{std::move(texture), all, border * TexelsPerUnit, Vec2(0.5f), 100 * TexelsPerUnit});
}
