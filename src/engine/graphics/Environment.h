#pragma once
#include "engine/core/Ref.h"
#include "engine/graphics/ShaderValues.h"
#include "engine/maths/Colour.h"
#include "engine/maths/Rotation.h"

#include <array>
#include <memory>
#include <vector>

namespace engine {

class Light;
class Material;
class Mesh;

/// A part of the sky: a mesh whose vertices are directions.
struct SkyPart {
    std::shared_ptr<Mesh> mesh;
    ShaderValues values; ///< replace those of the sky's material
    Quat turn{1, 0, 0, 0};
    bool shown = true;
};

/// What surrounds a scene: the sky, the sun that casts shadows, and the ambient light.
struct Environment {
    std::shared_ptr<Material> sky; ///< none: the camera's background colour
    /// The meshes on which the sky's material is drawn, in this order. Without any, it fills the whole
    /// background.
    std::vector<SkyPart> skyParts;
    Ref<Light> sun; ///< none: the brightest sun in the scene
    /// Ambient light from above, from the side and from below. `up` is the direction away from the ground.
    Colour ambientSky{0, 0, 0}, ambientEquator{0, 0, 0}, ambientGround{0, 0, 0};
    Vec3 up{0, 1, 0};
    /// Metres from the ground to the main camera. Together with `up`, it says where the ground is.
    float eyeHeight = 1.7f;
    float exposure = 1;
    /// Whether some ground near the eye gets no sunlight, for example behind a hill.
    bool hillsShade = false;
    /// Whether the eye is in a room without sunlight. It then sees the sun's shadows only through windows and
    /// doors.
    bool inRoom = false;
    /// A room near the eye. Its walls may hide whatever is on their other side.
    struct Room {
        uint32_t lightMask = 0; ///< the `lightMask` bits of things in the room; 0: there is no room
        bool aroundEye = false;
        bool hides = false; ///< whether its walls hide what is behind them, except in openings
        DVec3 middle{0};
        Mat3 halfAxes{1};                           ///< from its middle to the sides of a box round it
        std::vector<std::array<DVec3, 4>> openings; ///< the corners of windows and doors
    };
    Room room;
    /// Up to how many metres from the camera hills and other large things cast shadows. Smaller things do so
    /// within `GraphicsSettings::shadowDistance`.
    float landscapeShadows = 1600;

    /// Metres within which things darken each other, as in the corners of rooms. 0: they don't.
    float contactShade = 0;

    struct Bloom {
        float threshold = 1, intensity = 0.4f, scatter = 0.65f;
    };
    Bloom bloom;

    static Environment& Current();
};

} // namespace engine
