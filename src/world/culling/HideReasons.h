#pragma once

/// Who may switch a renderer off: each culler knows only its own reason.
namespace hide_reason {
inline constexpr int BelowHorizon = 0, TooSmall = 1;
} // namespace hide_reason
