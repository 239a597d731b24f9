#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

/// Points of a capsule catcher, which takes in capsules that are fired at it. In metres, in the catcher's own
/// space.
namespace catcher {

inline constexpr Vec3 Mouth{0, 6.82f, 0}; ///< above the open hatches; capsules come down through it
inline constexpr Vec3 LiftRest{0, 0.95f, 0};
inline constexpr float LiftTop = 3.4f; ///< how far the lift rises above `LiftRest`
inline constexpr float Seat = 0.03f;   ///< how far a capsule sits above the lift
/// Opposite corners of the shaft's inside. There is no way out for a player: the exit is too low.
inline constexpr Vec3 ShaftLow{-0.82f, 0.9f, -0.65f}, ShaftHigh{0.82f, 3.97f, 1.33f};
/// Where capsules sit on the raised lift.
inline constexpr Vec3 Landing = LiftRest + Vec3(0, LiftTop + Seat, 0);

} // namespace catcher
