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

/// Sends astronauts flying when a vehicle hits them. On every vehicle, whether this machine runs it or only
/// shows a crewmate's. Each machine knocks over only its own player: a crewmate hit by its vehicle falls here
/// at once, and is told.
class VaelVehicleRunOver final : public Component {
    COMPONENT(VaelVehicleRunOver);

public:
    static constexpr float SlowestHit = 1.2f; ///< m/s towards each other

    /// Makes this machine's player fall when crewmates' machines say so.
    static void Listen(VaelWorld& world);

    /// Whether it strikes somebody whose body reaches 1 m above and below their middle. Anybody who stands on
    /// it, or moves with it, isn't struck.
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

    std::vector<Ref<Collider>> passing; ///< crewmates' bodies that it doesn't feel
    double pushedUntil = 0;             ///< by the player at this machine, who ran against it
};
