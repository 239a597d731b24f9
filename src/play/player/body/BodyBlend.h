#pragma once
#include "Game.h"
#include "engine/core/Ref.h"
#include "play/player/body/AstronautMotions.h"
#include "play/player/body/AstronautState.h"

namespace engine {
class Animator;
}

/// Plays the clips that fit what an astronaut does, and blends from one to the next. Owned by the astronaut's
/// `VaelPlayerVisual`.
class BodyBlend {
public:
    /// Puts the model into its idle pose.
    BodyBlend(Animator& animator, const AstronautMotions& motions);

    /// Call this once a frame. `cleaningTool` is the tool that the astronaut cleans with now, or null;
    /// `ahead` is where they face; `jumpSpeed` is their upward speed at the start of a jump, in m/s.
    void Step(const AstronautState& state, const VaelToolDefinition* cleaningTool, Vec3 up, Vec3 ahead,
              float jumpSpeed);
    /// Call this instead of `Step` while the astronaut pushes a vehicle or sits in one. `speed` is the speed
    /// in m/s at which they push it, or 0 if they sit.
    void Push(float speed);

    /// How far the cleaning movement has taken over, 0 to 1.
    float Cleaning() const;
    /// Where the cleaning movement, which repeats, is now: 0 at its start, 2π at its end.
    float CleaningPhase() const;

private:
    enum Movement { Idle, Walk, Jump, Sweep, Kneel, Climb };

    void StepJump(bool grounded, float rise, float jumpSpeed);
    void Mix();

    Ref<Animator> animator;
    AstronautMotions motions;
    float walkWeight = 0, airWeight = 0, climbWeight = 0, cleanWeight = 0;
    float landing = -1; ///< seconds into the jump's clip while the astronaut lands, otherwise −1
    bool wasGrounded = false, kneeling = false;
};
