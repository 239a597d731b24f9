#pragma once
#include "Game.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

/// A vehicle as the player in it knows it: what his camera follows, and where he gets out. It sits on the
/// vehicle's own object, above all seats.
class Ride : public Component {
    COMPONENT(Ride);

public:
    /// Metres a second.
    virtual Vec3 Velocity() const { return Vec3(0); }
    /// On its wheels, or in the air and facing up; else the camera keeps its way while the vehicle tumbles.
    virtual bool Upright() const { return true; }
    /// What the camera of the driver turns about.
    virtual DVec3 CameraPivot() const { return Object().ExactPosition(); }
    /// Where his middle is after getting out; he is found there when he comes back into the world.
    virtual DVec3 ExitSpot() const {
        return Object().ExactPosition() + DVec3(Object().RightAxis() * 2.25f + Object().UpAxis());
    }
};
