#pragma once
#include "Game.h"
#include "engine/maths/Bounds.h"

/// Measures of a garage, kept apart from its model because the rules need them, too. In metres, in the
/// garage's own space.
namespace garage_plan {

/// The room between the hall's walls, floor and roof. It is open to −z.
inline constexpr Bounds Hall{{0.45f, 0.4f, -4.05f}, {9.25f, 6.1f, 5.5f}};
/// The thickness of the walls. The floor reaches as far as their outer faces.
inline constexpr float Wall = 0.3f;

} // namespace garage_plan
