#include "ui/workshop/SpritePainter.h"
#include "engine/graphics/Texture.h"
#include "engine/tasks/Parallel.h"
#include "engine/ui/GraphicMesh.h"

#include <vector>

std::shared_ptr<Sprite> SpritePainter::Make(std::string name, Vec2 size, Vec4 border, Painter colourAt) {
    int width = int(size.x * TexelsPerUnit), height = int(size.y * TexelsPerUnit);
    std::vector<uint32_t> texels(size_t(width) * size_t(height));
    ParallelFor(
        size_t(height),
        [&](size_t y) {
            for (size_t x = 0; x < size_t(width); x++)
                texels[y * size_t(width) + x] = ColourBytes(colourAt((Vec2(x, y) + 0.5f) / TexelsPerUnit));
        },
        16);
    auto texture = std::make_shared<Texture>(std::move(name), TextureInfo{.width = width, .height = height},
                                             std::as_bytes(std::span(texels)));
    Rect all{0, 0, float(width), float(height)};
    return std::make_shared<Sprite>(
        Sprite{std::move(texture), all, border * TexelsPerUnit, Vec2(0.5f), 100 * TexelsPerUnit});
}

Colour SpritePainter::Over(Colour top, float topAlpha, Colour below, float belowAlpha) {
    float rest = (1 - topAlpha) * belowAlpha, alpha = topAlpha + rest;
    if (alpha <= 0) return below.WithAlpha(0);
    return Lerp(below, top, topAlpha / alpha).WithAlpha(alpha);
}
