#pragma once

/// Layers of scene objects. Ray casts can leave out whole layers, and so can cameras. Ordinary objects are on
/// layer 0.
namespace layer {
inline constexpr int NeverHit = 2;  ///< left out by ray casts, unless they ask for it
inline constexpr int Presence = 3;  ///< triggers that sense players near doors
inline constexpr int OwnStage = 31; ///< the contract and the field manual, which a camera of their own shows
} // namespace layer
