#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

namespace engine {
class CapsuleCollider;
}

/// Surfaces count as ground up to this steepness: their normal's share along up.
inline constexpr float Walkable = 0.65f;

/// How far a walking body must rise, in metres, to stand on the step in front of it; 0 without one. The
/// velocity points along the ground; `seconds` is the length of a physics step.
float FindStep(const CapsuleCollider& body, Vec3 up, Vec3 velocity, float seconds);
