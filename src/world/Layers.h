#pragma once

/// The layers of scene objects that rays tell apart.
namespace layer {
inline constexpr int Solid = 0, NeverHit = 2;
} // namespace layer
