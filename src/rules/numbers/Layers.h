#pragma once

/// The layers of scene objects that rays tell apart. What is solid is on 0.
namespace layer {
inline constexpr int NeverHit = 2;
} // namespace layer
