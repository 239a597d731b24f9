#include "engine/graphics/LineRenderer.h"

namespace engine {

Bounds LineRenderer::LocalBounds() const {
    if (inWorld) return WorldBounds().Transformed(glm::inverse(Object().WorldMatrix()));
    Bounds box;
    for (Vec3 point : points) box.Add(point);
    if (!box.Empty()) box.Grow(width);
    return box;
}

Bounds LineRenderer::WorldBounds() const {
    if (!inWorld) return Renderer::WorldBounds();
    Bounds box;
    for (Vec3 point : points) box.Add(point);
    if (!box.Empty()) box.Grow(width);
    return box;
}

} // namespace engine
