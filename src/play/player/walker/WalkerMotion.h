#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

class VaelWalker;
namespace engine {
struct RayHit;
}

/// How the astronaut's body moves in a physics step, unless something else holds or moves it, such as a
/// ladder or a vehicle: walking, climbing low steps, jumping, falling, boosting or flying. It also applies
/// gravity, because the physics engine has none. Owned by the walker.
class WalkerMotion {
public:
    /// The `seconds` to pass to `Release` when the player lets go of a ladder, gets out of a vehicle, or
    /// starts or stops flying.
    static constexpr float LetGoSeconds = 0.15f;

    explicit WalkerMotion(VaelWalker& walker) : walker(walker) {}

    void Step();
    /// Call this after the player was put somewhere or has let go of something. They count as being in the
    /// air until they touch ground again; for `seconds`, no ground counts.
    void Release(float seconds = 0);
    /// Call this while the player climbs a ladder or rests: they count as standing on the ground.
    void Hold();
    /// If the player is stuck in something, puts them on top of the highest thing at that place.
    void Unstick();
    bool Thrusting() const;
    bool Stepping() const; ///< whether the player is climbing a step, or has just done so
    void SetGravityBoots(bool on);

    bool grounded = false, gravityBootsOn = false;
    Vec3 carriedVelocity{0}; ///< m/s, from what the player stands on, such as a belt
    int boostsLeft = 0;

private:
    void Rescue();
    void Fly();
    bool FindGround(RayHit& ground) const;
    Vec3 SurfaceVelocity(const RayHit& ground, Vec3 before, bool landed) const;
    bool FliesOver() const;
    void UpdateGrounded(const RayHit* ground);
    Vec3 WalkingVelocity(Vec3 wanted, const RayHit& ground);
    Vec3 AirVelocity(Vec3 wanted);
    void RefillBoosts();
    void StartBoost();
    void CountDistance();

    VaelWalker& walker;
    DVec3 lastPosition{0};
    double groundAfter = 0; ///< game time before which no ground counts: the player has just left it
    double stepUntil = 0;   ///< game time until which the player is led over the edge of a step
    float ownRise = 0;      ///< m/s upwards from walking, jumping and jets, not from bumping into things
    /// Game times: the end of the boost, and the next check whether the player is stuck.
    double boostUntil = 0, nextCheck = 0;
    int wedged = 0;   ///< checks that found the player stuck since they last stood free
    float pace = 0;   ///< m/s along the ground, which the player keeps while climbing a step
    float refill = 0; ///< seconds on the ground that count towards refilling the next boost
    Vec3 boostDirection{0};
};
