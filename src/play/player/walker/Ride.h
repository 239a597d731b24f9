#pragma once
#include "Game.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "rules/records/StorageId.h"
#include "services/text/Answer.h"

#include <string>

class VaelWalker;

/// What the player's code needs from a vehicle: how to get in, what the driver's camera follows, and where to
/// get out. It sits on the root of the vehicle's model, beside a `VehicleInteraction`.
class Ride : public Component {
    COMPONENT(Ride);

public:
    // From outside
    virtual int Row() const { return 0; } ///< its row in the table of vehicles
    /// The id of the vehicle and of its hopper, the same on all computers.
    virtual StorageId Storage() const { return {}; }
    /// The vehicle's name with its owner's, such as "Anna's rover". Empty if the vehicle's name is enough.
    virtual std::string Label() const { return {}; }
    virtual std::string Driver() const { return {}; } ///< the name of a crewmate who is driving it, or empty
    /// Lets the player drive it. If another computer has to hand it over first, the answer is also yes.
    virtual Answer Enter(VaelWalker& player) { return Answer::No(); }
    virtual Answer Board(VaelWalker& player) { return Answer::No(); } ///< gives the player a passenger's seat
    virtual bool Overturned() const { return false; }
    virtual bool Flipping() const { return false; } ///< being turned back onto its wheels
    virtual void FlipUpright() {}

    // From inside
    virtual Vec3 Velocity() const { return Vec3(0); } ///< metres per second
    /// Whether it is upright, on its wheels or in the air. If it isn't, the camera doesn't turn with it.
    virtual bool Upright() const { return true; }
    /// The point that the driver's camera follows.
    virtual DVec3 CameraPivot() const { return Object().ExactPosition(); }
    /// Where to put the middle of the driver's body when they get out, or when they come back after leaving
    /// the game in the vehicle.
    virtual DVec3 ExitSpot() const {
        return Object().ExactPosition() + DVec3(Object().RightAxis() * 2.25f + Object().UpAxis());
    }
};
