#pragma once
#include "engine/graphics/Camera.h"

namespace engine {

/// What polished things mirror inside a room: the room as it looks from the object's place. It is drawn once,
/// in the first frames in which the probe is enabled, and kept.
class ReflectionProbe final : public Component {
    COMPONENT(ReflectionProbe);

public:
    static constexpr int Pixels = 128; ///< of each of the six sides

    Vec3 centre{0}, size{10}; ///< of the room, from the object, in metres on its axes
    uint32_t layers = ~0u;    ///< whose objects it mirrors; leave out those of things that go away again

    /// For the back end: looks towards a side, 0 to 5: +x, -x, +y, -y, +z, -z of the world.
    Camera& LookTo(int side);

private:
    Ref<Camera> eye;
};

} // namespace engine
