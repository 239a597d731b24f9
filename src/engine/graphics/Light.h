#pragma once
#include "engine/maths/Colour.h"
#include "engine/scene/SceneObject.h"

namespace engine {

enum class LightShadows : uint8_t { Off, Hard, Soft };

/// A lamp or the sun, shining along its object's forward axis.
class Light final : public Component {
    COMPONENT(Light);

public:
    enum class Kind : uint8_t { Sun, Spot, Point };

    Kind kind = Kind::Point;
    Colour colour;
    float intensity = 1;       ///< of a white surface facing it: the sun everywhere, a lamp at 1 m
    float range = 10;          ///< metres; nothing beyond
    float angle = 60;          ///< of a spot's whole cone, degrees, up to 179
    float innerAngle = 40;     ///< full brightness within
    uint32_t mask = ~0u;       ///< lights what shares a bit with it
    uint32_t casterMask = ~0u; ///< of what it lights, only what shares a bit with it throws its shadow
    LightShadows shadows = LightShadows::Off;
    float shadowStrength = 1;
    float shadowNear = 0.1f; ///< metres from a lamp within which nothing throws a shadow
    /// A lamp that is worn beside the eye lights less in front of it and more far away than a real one, and
    /// from farther aside: it would wash out all relief.
    bool besideEye = false;
};

} // namespace engine
