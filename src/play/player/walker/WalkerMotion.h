#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

class VaelWalker;
namespace engine {
struct RayHit;
}

/// How the astronaut's body moves in every physics step: it walks, climbs low steps, jumps, glides and
/// boosts. Nothing else applies gravity to the player. Owned by the walker.
class WalkerMotion {
public:
    /// How long no ground is felt after the player has let go of something.
    static constexpr float LetGoSeconds = 0.15f;

    explicit WalkerMotion(VaelWalker& walker) : walker(walker) {}

    void Step();
    /// Call this when the player was put somewhere or has let go: they are in the air until they feel ground
    /// again, which they can't before `seconds` have passed.
    void Release(float seconds = 0);
    /// Something else carries the player in this step: they count as standing on the ground.
    void Hold();
    /// Lifts the player out of whatever they stand in, onto the highest thing above.
    void Unstick();
    bool Thrusting() const;
    bool Stepping() const; ///< up a step, or has just done so
    void SetGravityBoots(bool on);

    bool grounded = false, gravityBootsOn = false;
    Vec3 carriedVelocity{0}; ///< of the belt or robot under the player's feet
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
    // Game times
    double groundAfter = 0; ///< no ground is felt before this: the player has just left it
    double stepUntil = 0;   ///< until then the player moves on level, over the edge of a step
    float ownRise = 0;      ///< m/s upwards from legs and jets, not from bumping into things
    double boostUntil = 0, nextCheck = 0;
    int wedged = 0;   ///< checks in a row that found the player stuck in or between things
    float pace = 0;   ///< m/s along the ground, which the player keeps on a step
    float refill = 0; ///< seconds on the ground towards the next boost
    Vec3 boostDirection{0};
};
