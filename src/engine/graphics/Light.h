#pragma once
#include "engine/maths/Colour.h"
#include "engine/scene/SceneObject.h"

namespace engine {

enum class LightShadows : uint8_t { Off, Hard, Soft };

/// A lamp or a sun. All kinds but `Point` shine along their object's forward axis.
class Light final : public Component {
    COMPONENT(Light);

public:
    enum class Kind : uint8_t { Sun, Spot, Point };

    Kind kind = Kind::Point;
    Colour colour;
    /// How bright it makes a white surface that faces it: a sun everywhere, a lamp at a distance of 1 m.
    float intensity = 1;
    float range = 10;      ///< metres; nothing farther away is lit
    float angle = 60;      ///< degrees; the whole cone of a spot, at most 179
    float innerAngle = 40; ///< degrees; within this cone a spot has its full brightness
    uint32_t mask = ~0u;   ///< lights only things whose `lightMask` shares a bit with it
    /// Of the things that it lights, only those whose `lightMask` shares a bit with this one cast shadows.
    uint32_t casterMask = ~0u;
    LightShadows shadows = LightShadows::Off;
    float shadowStrength = 1;
    float shadowNear = 0.1f; ///< metres from a lamp within which nothing casts a shadow
    /// For a lamp beside the player's eye, such as a helmet's, and for headlights. A real one would wash out
    /// all relief, so this one lights near things less and distant ones more, and shines from farther to the
    /// side.
    bool besideEye = false;
};

} // namespace engine
