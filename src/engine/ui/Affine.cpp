#include "engine/ui/Affine.h"

namespace engine {

Affine Affine::Inverse() const {
    float area = x.x * y.y - x.y * y.x;
    if (area == 0) return {Vec2(0), Vec2(0), Vec2(0)};
    Affine inverse{Vec2(y.y, -x.y) / area, Vec2(-y.x, x.x) / area, Vec2(0)};
    inverse.origin = -inverse.Vector(origin);
    return inverse;
}

} // namespace engine
