#pragma once
#include "Game.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "rules/records/StorageId.h"
#include "services/text/Answer.h"

#include <string>

class VaelWalker;

/// A vehicle as astronauts know it: what they can do with it, what the camera of its driver follows, and
/// where they get out. It sits on the vehicle's own object, above all seats, beside a `VehicleInteraction`.
class Ride : public Component {
    COMPONENT(Ride);

public:
    // From outside
    virtual int Row() const { return 0; } ///< in the equipment table
    /// Names the vehicle on all machines, and its hopper.
    virtual StorageId Storage() const { return {}; }
    /// Whose it is and what: "Anna's rover". Empty: only what it is.
    virtual std::string Label() const { return {}; }
    virtual std::string Driver() const { return {}; } ///< the name of a crewmate at the wheel
    /// The player wants to drive it. They may have to ask its owner: then it answers yes with a sentence.
    virtual Answer Enter(VaelWalker& player) { return Answer::No(); }
    virtual Answer Board(VaelWalker& player) { return Answer::No(); } ///< the player wants a passenger's seat
    virtual bool Overturned() const { return false; }
    virtual bool Flipping() const { return false; } ///< on its way back onto its wheels
    virtual void FlipUpright() {}

    // From inside
    virtual Vec3 Velocity() const { return Vec3(0); } ///< metres a second
    /// On its wheels, or in the air and facing up; else the camera keeps its way while the vehicle tumbles.
    virtual bool Upright() const { return true; }
    /// What the camera of the driver turns about.
    virtual DVec3 CameraPivot() const { return Object().ExactPosition(); }
    /// Where the player's middle is after getting out; they are found there when they come back into the
    /// world.
    virtual DVec3 ExitSpot() const {
        return Object().ExactPosition() + DVec3(Object().RightAxis() * 2.25f + Object().UpAxis());
    }
};
