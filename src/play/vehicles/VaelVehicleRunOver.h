#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace engine {
class Collider;
}
class VaelRemotePlayer;
class VaelWorld;

/// Sends astronauts flying when a vehicle hits them. On every vehicle, also on those that another computer
/// runs. Each computer knocks over only its own player. If its vehicle hits a crewmate, they fall here at
/// once, and a message lets their own computer knock them over.
class VaelVehicleRunOver final : public Component {
    COMPONENT(VaelVehicleRunOver);

public:
    /// The least speed in m/s, both over the ground and relative to the player, at which a vehicle knocks
    /// them over.
    static constexpr float SlowestHit = 1.2f;

    /// Knocks this computer's player over when a crewmate's computer reports that its vehicle has hit them.
    static void Listen(VaelWorld& world);

    /// Whether the vehicle strikes an astronaut, given the middle and the velocity of their body. It doesn't
    /// strike anybody who stands on it or moves along with it.
    bool Strikes(DVec3 middle, Vec3 velocity) const;

    void PhysicsStep();

private:
    void MeetOwnPlayer(bool moving);
    void MeetCrewmates(bool moving);
    bool Spares(SceneObject& astronaut) const;
    bool Carries(DVec3 middle, Vec3 up) const;
    bool MayCarry(DVec3 middle) const;
    void PassThrough(VaelRemotePlayer& crewmate);
    Vec3 Velocity() const;

    std::vector<Ref<Collider>> passing; ///< crewmates' bodies, through which the vehicle passes
    double pushedUntil = 0;             ///< game time until which this computer's player counts as pushing it
};
