#include "play/player/walker/WalkerLadder.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "play/leisure/bunks/VaelBunks.h"
#include "play/player/walker/VaelWalker.h"

namespace {

// Metres and m/s

// How fast the player climbs, and how fast their body moves onto the ladder's line.
constexpr float ClimbSpeed = 1.2f, FollowSpeed = 4;
constexpr float RungSpacing = VaelBunks::RungSpacing, SettleSpeed = 0.72f;
constexpr float JumpOut = 2.2f, JumpUp = 1.2f, StepOut = 0.5f;
constexpr double GrabSeconds = 0.5; // until the player can grab a ladder again
// Shares of full steering. A player who steers less than the first towards the ladder or away from it climbs
// by steering ahead or back. One who steers less than the second settles at the nearest rung.
constexpr float ClearPush = 0.3f, WeakPush = 0.1f;

} // namespace

bool WalkerLadder::CanGrab() const { return Time::Now() >= againAt; }

void WalkerLadder::Grab(const LadderLine& ladder) {
    line = ladder;
    line.up = Normalize(line.up);
    line.out = Normalize(ProjectOnPlane(line.out, line.up));
    height = Clamp(Dot(Vec3(walker.body->ExactPosition() - line.base), line.up), 0.0f, line.length);
    Resume();
}

void WalkerLadder::Resume() {
    walker.Become(Posture::Climbing);
    walker.motion.Hold();
}

void WalkerLadder::Climb() {
    walker.FollowGround();
    WalkerSteering& steering = walker.steering;
    if (std::exchange(steering.jump, false)) return Leave(true);

    float push = -Dot(line.out, walker.MoveDirection());
    // A player who looks past the ladder climbs up by steering ahead.
    if (std::abs(push) < ClearPush) push = steering.move.y;
    if (push < 0 && height <= 0) return Leave(false);
    if (std::abs(push) > WeakPush) {
        height += push * ClimbSpeed * Time::Delta();
    } else {
        height = MoveTowards(height, RoundHalfEven(height / RungSpacing) * RungSpacing,
                             SettleSpeed * Time::Delta());
    }
    height = Clamp(height, 0.0f, line.length);

    DVec3 position = walker.body->ExactPosition();
    Vec3 way(line.base + DVec3(line.up * height) - position);
    walker.body->MoveTo(position + DVec3(MoveTowards(Vec3(0), way, FollowSpeed * Time::Delta())),
                        Look(-line.out, walker.up));
    walker.motion.Hold();
}

void WalkerLadder::Leave(bool jump) {
    if (!walker.Climbing()) return;
    againAt = Time::Now() + GrabSeconds;
    walker.Become(Posture::OnFoot);
    if (!jump)
        walker.Object().SetPosition(line.base +
                                    DVec3(line.up * (height - line.stepDown) + line.out * StepOut));
    walker.body->SetVelocity(jump ? line.out * JumpOut + line.up * JumpUp : Vec3(0));
    walker.motion.Release(WalkerMotion::LetGoSeconds);
}
