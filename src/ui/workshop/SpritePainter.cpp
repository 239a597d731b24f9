#include "ui/workshop/SpritePainter.h"
#include "engine/graphics/Texture.h"
#include "engine/ui/GraphicMesh.h"

Colour SpritePainter::Over(Colour top, float topAlpha, Colour below, float belowAlpha) {
    float rest = (1 - topAlpha) * belowAlpha, alpha = topAlpha + rest;
    if (alpha <= 0) return below.WithAlpha(0);
    return Lerp(below, top, topAlpha / alpha).WithAlpha(alpha);
}

void SpritePainter::Canvas::Add(const Colour& colour) { texels.push_back(ColourBytes(colour)); }

std::shared_ptr<const Sprite> SpritePainter::Canvas::Finish(std::string name, Vec4 border) const {
    TextureInfo info{.width = width, .height = height};
    auto texture = std::make_shared<Texture>(std::move(name), info, std::as_bytes(std::span(texels)));
    return Sprite::Make(std::move(texture), border * TexelsPerUnit, 100 * TexelsPerUnit);
}
