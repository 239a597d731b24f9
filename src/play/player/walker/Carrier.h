#pragma once
#include "Game.h"
#include "engine/scene/Component.h"

/// A surface that carries the players who stand on it, such as a belt or a robot. The component is on the
/// object that has the surface's colliders, or on a parent of that object. Vehicles, and kinematic bodies on
/// layer 0, carry players without it.
class Carrier : public Component {
    COMPONENT(Carrier);

public:
    /// The velocity of the surface at a point in the world, in metres per second.
    virtual Vec3 VelocityAt(Vec3 point) const { return Vec3(0); }
};
