#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

class VaelWalker;
namespace engine {
struct RayHit;
}

/// How the astronaut's body moves in every physics step: it walks, climbs low steps, jumps, glides and
/// boosts. There is no other gravity for him than this. Owned by the walker.
class WalkerMotion {
public:
    /// After he let go of something, before he feels ground again.
    static constexpr float LetGoSeconds = 0.15f;

    explicit WalkerMotion(VaelWalker& walker) : walker(walker) {}

    void Step();
    /// He was put somewhere, or let go: he is in the air until ground is felt again, at the earliest after
    /// some seconds.
    void Release(float seconds = 0);
    /// Something else carries him in this step: he counts as standing.
    void Hold();
    /// Lifts him out of whatever he stands in, onto the highest thing above.
    void Unstick();
    bool Thrusting() const;
    bool Stepping() const; ///< up a step, or has just done so
    void SetGravityBoots(bool on);

    bool grounded = false, gravityBootsOn = false;
    Vec3 carriedVelocity{0}; ///< of the belt or robot under his feet
    int boostsLeft = 0;

private:
    void RescueFromFalling();
    void Fly();
    bool FindGround(RayHit& ground) const;
    Vec3 SurfaceVelocity(const RayHit& ground, Vec3 before, bool landed) const;
    void UpdateGrounded(const RayHit* ground);
    Vec3 WalkingVelocity(Vec3 wanted, const RayHit& ground);
    Vec3 AirVelocity(Vec3 wanted);
    void RefillBoosts();
    void StartBoost();
    void CountDistance();

    VaelWalker& walker;
    DVec3 lastPosition{0};
    // Game times
    double groundAfter = 0; ///< no ground is felt before: he has just left it
    double stepUntil = 0;   ///< he goes on level, over the edge of a step
    float ownRise = 0;      ///< m/s upwards that he owes to his legs and jets, and not to what he bumped into
    double boostUntil = 0, nextFallCheck = 0;
    float pace = 0;   ///< m/s along the ground, which he keeps on a step
    float refill = 0; ///< seconds on the ground towards the next boost
    Vec3 boostDirection{0};
};
