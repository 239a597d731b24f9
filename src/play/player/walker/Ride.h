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
    /// The id of the vehicle and of its hopper, the same on all machines.
    virtual StorageId Storage() const { return {}; }
    /// Owner and vehicle, such as "Anna's rover". If empty, only the vehicle is named.
    virtual std::string Label() const { return {}; }
    virtual std::string Driver() const { return {}; } ///< the name of a crewmate at the wheel
    /// Lets the player drive it. They may have to ask its owner: then the answer is yes, with a sentence.
    virtual Answer Enter(VaelWalker& player) { return Answer::No(); }
    virtual Answer Board(VaelWalker& player) { return Answer::No(); } ///< gives them a passenger's seat
    virtual bool Overturned() const { return false; }
    virtual bool Flipping() const { return false; } ///< on its way back onto its wheels
    virtual void FlipUpright() {}

    // From inside
    virtual Vec3 Velocity() const { return Vec3(0); } ///< metres a second
    /// On its wheels, or in the air and facing up; otherwise the camera keeps its direction while the vehicle
    /// tumbles.
    virtual bool Upright() const { return true; }
    /// The point that the driver's camera turns about.
    virtual DVec3 CameraPivot() const { return Object().ExactPosition(); }
    /// Where the player's middle is after getting out, and also when they come back into the world later.
    virtual DVec3 ExitSpot() const {
        return Object().ExactPosition() + DVec3(Object().RightAxis() * 2.25f + Object().UpAxis());
    }
};
