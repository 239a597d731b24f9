#pragma once

/// The layers of scene objects that rays tell apart. What is solid is on 0.
namespace layer {
inline constexpr int NeverHit = 2;
inline constexpr int Presence = 3;  ///< triggers that notice who walks by; no look stops at them
inline constexpr int OwnStage = 31; ///< what a screen shows through a camera of its own
} // namespace layer
