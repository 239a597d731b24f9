#pragma once

/// Reasons to hide a renderer. Each system sets and clears only its own; the renderer shows when none is set.
/// `BehindTheMoon` is for the ground and `BelowHorizon` for other things, `LikeItsBody` for the gear on a
/// hidden player's suit, and `Indoors` for what is in a building too far away to look into. While only the
/// shadow of a player's body is drawn, `ThrowsNoShadow` hides the parts that have none, and `LikeItsBody` the
/// jetpack's flames.
namespace hide_reason {
inline constexpr int BelowHorizon = 0, TooSmall = 1, LikeItsBody = 2, FarAway = 3, InCab = 4,
                     BehindTheMoon = 5, Indoors = 6, ThrowsNoShadow = 7;
} // namespace hide_reason
