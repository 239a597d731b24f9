#include "engine/ui/GraphicMesh.h"
#include "engine/maths/Scalar.h"

namespace engine {

uint32_t ColourBytes(const Colour& c) {
    auto byte = [](float channel) { return uint32_t(Clamp01(channel) * 255 + 0.5f); };
    return byte(c.r) | byte(c.g) << 8 | byte(c.b) << 16 | byte(c.a) << 24;
}

} // namespace engine
