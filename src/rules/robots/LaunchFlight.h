#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"

/// How a capsule flies from the big sweeper to a catcher: straight up, in an arc to a place above the
/// catcher, and down into the open hatches. Its place depends on the time alone, so all crewmates see the
/// same flight. Points are in metres from the moon's centre, times in seconds of game time.
class LaunchFlight {
public:
    /// The climb before the arc: its height in metres, and its duration.
    static constexpr float Climb = 14, ClimbSeconds = 1.3f;
    /// The drop after the arc: how many metres above the catcher's opening it begins, and its duration.
    static constexpr float DropHeight = 12, DropSeconds = 2.4f;

    /// How many seconds a flight takes, from the launch until the capsule lands in the catcher.
    static float Seconds(Vec3 from, Vec3 mouth);

    /// The opening of a catcher, the place where the capsule comes to rest in it, and the direction in which
    /// it opens.
    struct Catcher {
        Vec3 mouth, seat, up;
    };
    LaunchFlight(Vec3 from, Quat rotation, const Catcher& to, double launch, double arrival);

    struct Pose {
        Vec3 position;
        Quat rotation;   ///< its up axis points to the capsule's nose
        float flame = 1; ///< of its engine, 0 to 1
    };
    Pose At(double time) const;

private:
    Vec3 Arc(float share) const;
    Vec3 Near(float share) const;
    Vec3 Round(float share) const;
    float ShareAt(float part) const;
    Quat Upright(Vec3 nose) const;

    /// `start` and `end` are the up directions of the launcher and of the catcher.
    Vec3 from, start, seat, end;
    Quat rotation;
    double launch, arrival, arcEnd;
    Vec3 top, above;         ///< where the arc begins and ends
    Vec3 side;               ///< to the side of the flight path, of length 1
    bool far;                ///< whether the arc leads round the moon
    float lift;              ///< metres that an arc round the moon rises in its middle
    float slopeIn, slopeOut; ///< of `ShareAt` at the beginning and end of the arc
};
