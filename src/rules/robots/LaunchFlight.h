#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"

/// How a capsule flies from the big sweeper to a catcher: straight up, round the moon in an arc, and down
/// into the open hatches. Where it is depends on the time alone, so each machine of a crew shows the same
/// flight. Metres from the moon's middle, seconds of game time.
class LaunchFlight {
public:
    static constexpr float Climb = 14, ClimbSeconds = 1.3f; ///< before the arc
    static constexpr float DropHeight = 12, DropSeconds = 2.4f;

    /// How long a flight takes to a catcher's mouth.
    static float Seconds(Vec3 from, Vec3 mouth);

    struct Catcher {
        Vec3 mouth, seat, up;
    };
    LaunchFlight(Vec3 from, Quat rotation, const Catcher& to, double launch, double arrival);

    struct Pose {
        Vec3 position;
        Quat rotation;   ///< its nose points up
        float flame = 1; ///< of its engine, 0 to 1
    };
    Pose At(double time) const;

private:
    Vec3 Arc(float share) const;
    Vec3 Near(float share) const;
    Vec3 Round(float share) const;
    float ShareAt(float part) const;
    Quat Upright(Vec3 nose) const;

    Vec3 from, start, seat, end; ///< `start`: of the climb's upward way; `end`: of the drop's, both 1 long
    Quat rotation;
    double launch, arrival, arcEnd;
    Vec3 top, above; ///< where the arc begins and ends
    Vec3 side;       ///< across the way
    bool far;
    float lift;
    float slopeIn, slopeOut; ///< of the share flown, against the part of the arc's time
};
