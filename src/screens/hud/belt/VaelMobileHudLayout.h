#pragma once
#include "Game.h"
#include "engine/ui/Canvas.h"

/// The positions of the mobile edition's display over the game: below the strip of adverts, with room for
/// thumbs beside the tool belt.
class VaelMobileHudLayout {
public:
    /// The element of a canvas that holds the display's parts.
    static Element& Root(Canvas& canvas);
    static float SlotWidth(int count);              ///< of a belt with this many slots, in units
    static float DockScale(float width, int count); ///< of that belt on a screen of this width

    /// The positions of its parts, in units of a screen of 1920 × 1080. A theme may choose another
    /// arrangement. In the usual one, slots, belt, wallet and sector card are the same as on a desktop.
    struct Places {
        float slot, slotGap, beltFoot;
        bool numbersSlots;
        float thumbs, arrows; ///< width for buttons at the borders, and for those beside the belt
        Vec2 dust;            ///< from the lower left corner
        float above, beside;  ///< from there up to what is being built, above or beside the arrows
        Vec2 wallet;          ///< from the upper right corner
        Vec2 walletSize;
        float walletScale;
        Vec2 sector;     ///< also from the upper right corner
        float tapeWidth; ///< width of a screen that has room for the compass beside it
    };
    static const Places& Current();
};
