#pragma once
#include "engine/graphics/Camera.h"

namespace engine {

/// What polished things mirror inside a room: the room as it looks from the object's place. It is drawn once,
/// in the first frames in which the probe is enabled, and kept.
class ReflectionProbe final : public Component {
    COMPONENT(ReflectionProbe);

public:
    static constexpr int Pixels = 128; ///< width and height of each of its six sides

    /// The room's middle, relative to the object, and its size. In metres, along the object's axes.
    Vec3 centre{0}, size{10};
    /// It mirrors objects on these layers. Leave out those of things that may go away later.
    uint32_t layers = ~0u;

    /// For the back end: returns the camera, turned to a side. 0 to 5 are +x, -x, +y, -y, +z and -z of the
    /// world.
    Camera& LookTo(int side);

private:
    Ref<Camera> eye;
};

} // namespace engine
