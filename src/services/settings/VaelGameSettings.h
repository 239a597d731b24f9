#pragma once
#include "Game.h"

/// What the player's choices about the picture mean for those who ask every frame. Main thread only.
struct VaelGameSettings {
    /// Parts of large things are left out when their size is a smaller share of their distance than this...
    static inline constinit float DetailCullRatio = 0;
    /// ...and they are farther away than this, in metres.
    static inline constinit float DetailCullDistance = 0;
    /// The player's helmet lamp throws shadows.
    static inline constinit bool LampShadows = true;
};
