#pragma once
#include "Game.h"

namespace engine {
class Canvas;
}

/// The strip at the top of the screen that an advert covers while it is shown. Screens make room for it.
class VaelBannerSpace {
public:
    /// Whether an advert is wanted there now, even if none has loaded yet. `VaelMobileServices` sets this.
    static bool& Shown();
    static float Pixels();
    /// The strip's height in units of the canvas; 0 while no advert is wanted.
    static float Units(const engine::Canvas& canvas);
};
