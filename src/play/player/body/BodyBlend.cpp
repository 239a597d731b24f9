#include "play/player/body/BodyBlend.h"
#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"

// Rates: how quickly one clip takes over from another, as a share per second
namespace {
constexpr float WalkRate = 6, AirRate = 9, CleanRate = 4, ClimbRate = 6;
constexpr float FullWalk = 1.5f; // m/s at which the walk has replaced standing completely
constexpr float SlowestSteps = 0.35f;
constexpr float FullPush = 0.35f; // m/s of a pushed vehicle at which the walk has replaced standing
// The steps play in reverse if more than this share of the speed points backwards.
constexpr float Backwards = 0.25f;
} // namespace

BodyBlend::BodyBlend(Animator& animator, const AstronautMotions& motions)
    : animator(animator), motions(motions) {
    auto orIdle = [&](const AstronautMotions::ClipPtr& clip) { return clip ? clip : motions.idle; };
    animator.Clear();
    animator.Add(motions.idle, motions.idlePlaybackSpeed);
    animator.Add(motions.walk);
    animator.Add(motions.jump, 0);
    animator.Add(orIdle(motions.sweep));
    animator.Add(orIdle(motions.kneel));
    animator.Add(orIdle(motions.climb), 0);
    animator.SetWeight(Idle, 1);
    animator.Evaluate();
}

void BodyBlend::Step(const AstronautState& state, const VaelToolDefinition* cleaningTool, Vec3 up, Vec3 ahead,
                     float jumpSpeed) {
    float seconds = Time::Delta();
    float pace = Length(ProjectOnPlane(state.velocity, up));
    bool backwards = Dot(state.velocity, ahead) < -Backwards * pace;
    animator->SetRate(Walk,
                      std::max(pace / motions.walkStrideSpeed, SlowestSteps) * (backwards ? -1.0f : 1.0f));
    walkWeight = MoveTowards(walkWeight, std::min(pace / FullWalk, 1.0f), WalkRate * seconds);
    StepJump(state.grounded, Dot(state.velocity, up), jumpSpeed);

    cleanWeight = MoveTowards(cleanWeight, cleaningTool ? 1 : 0, CleanRate * seconds);
    if (cleaningTool) kneeling = cleaningTool->cleaningStyle == VaelToolDefinition::CleaningStyle::Scrub;

    climbWeight = MoveTowards(climbWeight, state.climbing ? 1 : 0, ClimbRate * seconds);
    if (state.climbing && motions.climb)
        animator->SetTime(Climb, FloorMod(state.climbHeight / motions.climbRiseSpeed,
                                          std::max(motions.climb->Seconds(), 0.01f)));
    Mix();
}

void BodyBlend::Push(float speed) {
    walkWeight =
        MoveTowards(walkWeight, std::min(std::abs(speed) / FullPush, 1.0f), WalkRate * Time::Delta());
    animator->SetRate(Walk, speed / motions.walkStrideSpeed);
    airWeight = cleanWeight = climbWeight = 0;
    landing = -1;
    wasGrounded = true;
    Mix();
}

/// In the air, the jump's clip shows the moment that fits the astronaut's upward speed. Its end is played
/// when they land.
void BodyBlend::StepJump(bool grounded, float rise, float jumpSpeed) {
    float share = 0;
    if (grounded) {
        if (!wasGrounded) landing = motions.jumpTouchdownTime;
        if (landing >= 0) {
            landing += Time::Delta() * motions.jumpLandingSpeed;
            animator->SetTime(Jump, landing);
            if (landing >= motions.jump->Seconds()) landing = -1;
        }
        if (landing >= 0) share = 1 - walkWeight;
    } else {
        landing = -1;
        share = 1;
        animator->SetTime(
            Jump, Lerp(motions.jumpTakeoffTime, motions.jumpTouchdownTime, (1 - rise / jumpSpeed) / 2));
    }
    airWeight = MoveTowards(airWeight, share, AirRate * Time::Delta());
    wasGrounded = grounded;
}

void BodyBlend::Mix() {
    float climbs = Smoothstep(climbWeight), rest = 1 - climbs;
    float stands = (1 - airWeight) * (1 - walkWeight), cleans = stands * Cleaning();
    animator->SetWeight(Idle, (stands - cleans) * rest);
    animator->SetWeight(Walk, (1 - airWeight) * walkWeight * rest);
    animator->SetWeight(Jump, airWeight * rest);
    animator->SetWeight(Sweep, kneeling ? 0 : cleans * rest);
    animator->SetWeight(Kneel, kneeling ? cleans * rest : 0);
    animator->SetWeight(Climb, climbs);
}

float BodyBlend::Cleaning() const { return Smoothstep(cleanWeight); }

float BodyBlend::CleaningPhase() const {
    Movement movement = kneeling ? Kneel : Sweep;
    float length = animator->ClipOf(movement).Seconds();
    return length > 0 ? FloorMod(animator->Time(movement), length) / length * 2 * Pi : 0;
}
