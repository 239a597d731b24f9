#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"
#include "play/robots/drive/RobotHome.h"
#include "play/robots/drive/RobotMover.h"

#include <span>
#include <vector>

class RobotSite;
class VaelRobotVacuum;
class VaelWorld;
namespace engine {
class Collider;
}

/// Moves a robot over the ground, step by step: turns, slows down, keeps clear of obstacles and of whatever
/// moves about. Metres and seconds; points are relative to the world's centre.
class RobotDrive {
public:
    enum class Steer : uint8_t { Hold, Round }; ///< straight at the goal, or round what is in the way

    RobotDrive(const VaelWorld& world, const VaelRobotVacuum& body, const RobotHome& home,
               const RobotSite& site);

    /// Sets what moves nearby. `solid` says whether a player or another observer of the ground is so near
    /// that things have colliders there.
    void Sense(std::span<const RobotMover> all, bool solid);
    /// Puts the robot into its dock.
    void Park();

    // Each takes one step, and returns true once the robot is there, or faces that way
    /// `beyond`: how many metres the robot will drive on from there without stopping.
    bool Drive(Vec3 target, float mostSpeed, float seconds, Steer steer, float beyond = 0);
    bool Turn(Vec3 direction, float seconds);
    bool Reverse(Vec3 target, float mostSpeed, float seconds);

    /// Whether there is an obstacle within `metres` in a direction. Always false where things have no
    /// colliders.
    bool Blocked(Vec3 direction, float metres) const;
    /// Returns something that moves and would stop the robot at this point, or null.
    const RobotMover* WhoIsAt(Vec3 point) const;
    /// Metres to a point, along the ground.
    float Away(Vec3 point) const { return Length(Level(point - Position())); }

    Vec3 Position() const { return Vec3(position); }
    DVec3 ExactPosition() const { return position; }
    Vec3 Up() const { return Normalize(Position()); }
    Vec3 Heading() const { return heading; }
    Quat Rotation() const;
    float Speed() const { return speed; }

    /// What stops it now: something that moves, and may go away again.
    struct {
        bool held = false;
        double since = 0; ///< game time
        Vec3 at{0};
        float radius = 0;
    } blocker;
    bool docking = false; ///< whether it may touch its dock

private:
    Vec3 Level(Vec3 way) const { return ProjectOnPlane(way, Up()); }
    Vec3 Ground(Vec3 point) const;
    bool Stands(const Collider& collider) const;
    Vec3 Detour(Vec3 wanted);
    float Traffic(Steer steer, Vec3& wanted);
    bool Concerns(const RobotMover& mover) const;
    float TurnTowards(Vec3 wanted, float seconds);
    void Move(Vec3 step, float seconds);
    Vec3 Separate(Vec3 point) const;
    Vec3 Clear(Vec3 point) const;
    void Settle(Vec3 there, float seconds);

    const VaelWorld& world;
    const VaelRobotVacuum& body;
    const RobotHome& home;
    const RobotSite& site;
    DVec3 position{0};
    Vec3 heading{0, 0, 1}, normal{0, 1, 0};
    float speed = 0;
    Vec3 detour{0};
    double detourUntil = 0;
    std::vector<RobotMover> movers;
    bool solid = false;
};
