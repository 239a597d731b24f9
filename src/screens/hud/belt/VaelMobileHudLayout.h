#pragma once
#include "Game.h"
#include "engine/ui/Canvas.h"

/// The positions of the mobile edition's display over the game: below the strip of adverts, with room for
/// thumbs beside the tool belt.
class VaelMobileHudLayout {
public:
    /// The element of a canvas that holds the display's parts.
    static Element& Root(Canvas& canvas);
    static float SlotWidth(int count);              ///< width of a belt with this many slots, in units
    static float DockScale(float width, int count); ///< the belt's scale on a screen of this width

    /// The positions of the display's parts, in units of a screen of 1920 × 1080. There are two arrangements;
    /// on phones, the theme chooses between them. Desktops use some values of the usual one as well.
    struct Places {
        float slot, slotGap, beltFoot;
        bool numbersSlots;
        /// Width kept free for the buttons at the screen's sides, and for the arrows beside the belt.
        float thumbs, arrows;
        Vec2 dust; ///< the dust gauge, from the lower left corner
        /// How much higher than `dust` the name of what is being built is: `above` if there is too little
        /// room beside the arrows, `beside` if there is enough.
        float above, beside;
        Vec2 wallet; ///< from the upper right corner
        Vec2 walletSize;
        float walletScale;
        Vec2 sector;     ///< the sector card, from the upper right corner
        float tapeWidth; ///< least width of a screen with room for the compass beside wallet and sector card
    };
    static const Places& Current();
};
