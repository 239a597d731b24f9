#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

namespace engine {
class CapsuleCollider;
}

/// The least cosine between a surface's normal and up at which the surface counts as ground.
inline constexpr float Walkable = 0.65f;

/// How far a walking body must rise, in metres, to stand on the step in front of it; 0 if there is no step
/// that it can climb. `velocity` is horizontal; `seconds` is the length of a physics step.
float FindStep(const CapsuleCollider& body, Vec3 up, Vec3 velocity, float seconds);
