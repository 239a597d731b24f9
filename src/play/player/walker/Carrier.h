#pragma once
#include "Game.h"
#include "engine/scene/Component.h"

/// Carries whoever stands on it, even though its collider stands still or code moves its body: a belt, a
/// robot. It sits at or above its colliders. Kinematic bodies on layer 0 carry people without it.
class Carrier : public Component {
    COMPONENT(Carrier);

public:
    /// The velocity of its surface at a point in the world, in metres a second.
    virtual Vec3 VelocityAt(Vec3 point) const { return Vec3(0); }
};
