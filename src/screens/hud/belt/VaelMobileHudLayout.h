#pragma once
#include "Game.h"
#include "engine/ui/Canvas.h"

/// Where the display over the game stands in the mobile edition: below the strip of adverts, with room for
/// thumbs beside the tool belt. On a desktop it changes nothing.
class VaelMobileHudLayout {
public:
    /// Under which a canvas of the display has its parts.
    static Element& Root(Canvas& canvas);
    static float SlotWidth(int count);              ///< of a belt with so many slots, in units
    static float DockScale(float width, int count); ///< of that belt on a screen of this width
};
