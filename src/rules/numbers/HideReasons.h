#pragma once

/// Why a renderer is switched off: whoever does it knows only their own reason.
namespace hide_reason {
inline constexpr int BelowHorizon = 0, TooSmall = 1, LikeItsBody = 2, FarAway = 3, InCab = 4,
                     BehindTheMoon = 5, Indoors = 6, ThrowsNoShadow = 7;
} // namespace hide_reason
