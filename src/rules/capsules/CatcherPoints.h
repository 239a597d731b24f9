#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

/// Where a capsule catcher takes in what is shot at it, in metres of its frame.
namespace catcher {

inline constexpr Vec3 Mouth{0, 6.82f, 0}; ///< above the open hatches: shots aim there
inline constexpr Vec3 LiftRest{0, 0.95f, 0};
inline constexpr float LiftTop = 3.4f; ///< above its rest
inline constexpr float Seat = 0.03f;   ///< of the capsule above the lift
/// Where capsules sit on the raised lift.
inline constexpr Vec3 Landing = LiftRest + Vec3(0, LiftTop + Seat, 0);

} // namespace catcher
