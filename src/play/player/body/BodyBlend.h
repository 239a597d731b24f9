#pragma once
#include "Game.h"
#include "engine/core/Ref.h"
#include "play/player/body/AstronautMotions.h"
#include "play/player/body/AstronautState.h"

namespace engine {
class Animator;
}

/// Chooses among an astronaut's movements by what they do, and lets one flow into the next. Owned by their
/// visual.
class BodyBlend {
public:
    /// The model stands idle afterwards.
    BodyBlend(Animator& animator, const AstronautMotions& motions);

    /// Once a frame. `cleaningTool` is the tool they are cleaning with now, `ahead` the way they face,
    /// `jumpSpeed` the speed at which they leave the ground.
    void Step(const AstronautState& state, const VaelToolDefinition* cleaningTool, Vec3 up, Vec3 ahead,
              float jumpSpeed);
    /// Makes the astronaut walk behind what they push, at its speed; 0 on a seat.
    void Push(float speed);

    /// How far the cleaning movement has taken over, 0 to 1.
    float Cleaning() const;
    /// How far the cleaning movement has got, 0 to 2π.
    float CleaningPhase() const;

private:
    enum Movement { Idle, Walk, Jump, Sweep, Kneel, Climb };

    void StepJump(bool grounded, float rise, float jumpSpeed);
    void Mix();

    Ref<Animator> animator;
    AstronautMotions motions;
    float walkWeight = 0, airWeight = 0, climbWeight = 0, cleanWeight = 0;
    float landing = -1; ///< seconds into the jump while the astronaut lands
    bool wasGrounded = false, kneeling = false;
};
