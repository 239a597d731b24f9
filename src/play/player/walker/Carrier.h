#pragma once
#include "Game.h"
#include "engine/scene/Component.h"

/// Carries whoever stands on it, though its collider stands still or its body is moved by hand: a belt, a
/// robot. It sits at or above its colliders. Kinematic bodies on layer 0 carry by themselves.
class Carrier : public Component {
    COMPONENT(Carrier);

public:
    /// Of its surface at a point in the world, metres a second.
    virtual Vec3 VelocityAt(Vec3 point) const { return Vec3(0); }
};
