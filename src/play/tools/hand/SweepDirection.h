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
    bool handleAtRight = false; ///< of the head. It then never points away from the player

    /// Call this in each frame in which the player aims at a point of the ground.
    void Follow(const SceneObject& eyes, DVec3 aim, Vec3 normal, float seconds);
    void Forget() { following = false; }

    Vec3 Forward() const { return forward; } ///< along the ground, at length 1; zero before the first sweep
    /// The same before a sweep has begun: where the head will point at first.
    Vec3 Forward(const SceneObject& eyes, Vec3 normal) const;

    bool Locked() const { return locked; }
    void ToggleLock(const SceneObject& eyes, Vec3 normal);

private:
    Vec3 forward{0};
    Vec3 way{0};         ///< along which the aim moved last
    float turnSpeed = 0; ///< degrees a second
    DVec3 lastAim{0};
    bool following = false, locked = false;
    float lockedAngle = 0; // degrees from the view
};
