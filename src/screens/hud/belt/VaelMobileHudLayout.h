#pragma once
#include "Game.h"
#include "engine/ui/Canvas.h"

/// Where the display over the game stands in the mobile edition: below the strip of adverts, with room for
/// thumbs beside the tool belt.
class VaelMobileHudLayout {
public:
    /// Under which a canvas of the display has its parts.
    static Element& Root(Canvas& canvas);
    static float SlotWidth(int count);              ///< of a belt with so many slots, in units
    static float DockScale(float width, int count); ///< of that belt on a screen of this width

    /// Where its parts stand, in units of a screen of 1920 × 1080. A theme may choose another arrangement. In
    /// the usual one, slots, belt, wallet and sector card are those of the desktop, too.
    struct Places {
        float slot, slotGap, beltFoot;
        bool numbersSlots;
        float thumbs, arrows; ///< the width that buttons at the borders need, and those beside the belt
        Vec2 dust;            ///< from the lower left corner
        float above, beside;  ///< from there up to what is being built, above the arrows or beside them
        Vec2 wallet;          ///< from the upper right corner
        Vec2 walletSize;
        float walletScale;
        Vec2 sector;     ///< from there, too
        float tapeWidth; ///< of a screen on which the compass has room beside it
    };
    static const Places& Current();
};
