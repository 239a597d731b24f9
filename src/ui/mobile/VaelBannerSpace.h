#pragma once
#include "Game.h"

namespace engine {
class Canvas;
}

/// The strip at the top of the screen that an advert covers while it is shown. Screens make room for it.
class VaelBannerSpace {
public:
    static bool& Shown(); ///< set by the code that shows and hides it
    static float Pixels();
    static float Units(const engine::Canvas& canvas); ///< its height in the units of a canvas
};
