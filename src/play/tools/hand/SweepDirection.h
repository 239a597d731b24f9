#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

namespace engine {
class SceneObject;
}

/// Where the front of the sweeping head points: it follows the direction in which the player sweeps over the
/// ground, or keeps its angle to their view while that is locked.
class SweepDirection {
public:
    /// Whether the handle is to the right of the head's front. If so, it is kept from pointing away from the
    /// player.
    bool handleAtRight = false;

    /// Call this in each frame in which the player sweeps. `aim` is where the head touches.
    void Follow(const SceneObject& eyes, DVec3 aim, Vec3 normal, float seconds);
    void Forget() { following = false; }

    Vec3 Forward() const { return forward; } ///< along the ground, with length 1; zero before the first sweep
    /// Where the head would point if a sweep began now.
    Vec3 Forward(const SceneObject& eyes, Vec3 normal) const;

    bool Locked() const { return locked; }
    void ToggleLock(const SceneObject& eyes, Vec3 normal);

private:
    Vec3 forward{0};
    Vec3 way{0};         ///< the direction in which the aim moved last, or its opposite
    float turnSpeed = 0; ///< degrees per second
    DVec3 lastAim{0};
    bool following = false, locked = false;
    float lockedAngle = 0; // degrees from the view
};
