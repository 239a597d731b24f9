#include "screens/hud/overlay/VaelCircularCrosshair.h"
#include "engine/maths/Scalar.h"
#include "ui/workshop/SpritePainter.h"

namespace {

// The sprite's own units, of two texels each. On the canvas it is drawn smaller.
constexpr float Size = 32, Radius = 12, HalfWidth = 1.5f, SoftEdge = 1;

Colour Paint(Vec2 p) {
    float aside = std::abs(Distance(p, Vec2(Size / 2)) - Radius);
    return Colour().WithAlpha(1 - Smoothstep((aside - HalfWidth) / SoftEdge));
}

} // namespace

const std::shared_ptr<const Sprite>& VaelCircularCrosshair::Ring() {
    static const std::shared_ptr<const Sprite> ring =
        SpritePainter::Make("Circular aim marker", Vec2(Size), Vec4(0), Paint);
    return ring;
}
