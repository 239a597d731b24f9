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

/// A part of the sky: a mesh whose points are directions.
struct SkyPart {
    std::shared_ptr<Mesh> mesh;
    ShaderValues values; ///< in place of the sky's
    Quat turn{1, 0, 0, 0};
    bool shown = true;
};

/// What surrounds a scene: the sky, the sun that casts the long shadows, and the light that comes from
/// everywhere.
struct Environment {
    std::shared_ptr<Material> sky; ///< none: the camera's background colour
    /// What the sky's material is drawn on, in this order. Without any it fills the picture.
    std::vector<SkyPart> skyParts;
    Ref<Light> sun; ///< none: the brightest light of that kind
    /// From above, from the side and from below; "above" is `up`.
    Colour ambientSky{0, 0, 0}, ambientEquator{0, 0, 0}, ambientGround{0, 0, 0};
    Vec3 up{0, 1, 0};
    float eyeHeight =
        1.7f; ///< metres from the ground to the player's eye: near by it sees the finest shadows
    float exposure = 1;
    /// A hill throws its shadow near the eye.
    bool hillsShade = false;
    /// The eye is in a room where no sun shines. It sees the sun's shadows only through windows.
    bool inRoom = false;
    /// A room near the eye.
    struct Room {
        uint32_t lightMask = 0; ///< of what is in it; 0: there is no room
        bool aroundEye = false;
        bool hides = false; ///< its walls hide what is behind them, except through openings
        DVec3 middle{0};
        Mat3 halfAxes{1};                           ///< of a box round it, from its middle to its sides
        std::vector<std::array<DVec3, 4>> openings; ///< the corners of windows and doors
    };
    Room room;
    /// How far from the camera hills throw the sun's shadows, in metres; nearer by, all things do as the
    /// settings say.
    float landscapeShadows = 1600;

    /// How near things must be to each other to take light away, in metres: for rooms. 0: nothing does.
    float contactShade = 0;

    struct Bloom {
        float threshold = 1, intensity = 0.4f, scatter = 0.65f;
    };
    Bloom bloom;

    static Environment& Current();
};

} // namespace engine
