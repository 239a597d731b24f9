#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"
#include "engine/ui/Sprite.h"

#include <string>
#include <string_view>
#include <vector>

namespace engine {
class Texture;
}

/// The look that screens share: colours, switches, sprites and a few texts. Call `Current` each time and keep
/// no copy. Content may register another theme under `ResourcePath`; values that it doesn't set stay as they
/// are here. Some values, such as `cardInner` and `star`, aren't used by any screen.
struct VaelUiTheme {
    static constexpr const char* ResourcePath = "VaelUiTheme";
    static const VaelUiTheme& Current();
    static void ResetState();

    using Picture = std::shared_ptr<const Sprite>;
    /// A sprite, with the name by which screens find it.
    struct KitSprite {
        std::string key;
        Picture sprite;
    };

    /// The icon of a touch control, such as "hand" or "bolt"; none if the theme has none.
    Picture HudIcon(std::string_view key) const { return Find(hudIcons, key); }
    /// Whether the texture holds one of those icons.
    bool IsHudIcon(const Texture* texture) const;
    /// The theme's replacement for the workshop kit's sprite of that name; null if it has none.
    Picture WorkshopSprite(std::string_view key) const { return Find(workshopSprites, key); }

    // The display over the game
    Colour hudPanel{0.018f, 0.043f, 0.075f, 0.97f}, hudAccent{0.16f, 0.74f, 0.87f, 0.95f},
        hudHighlight{1, 0.7f, 0.23f, 1};
    Colour hudPressed{0.055f, 0.19f, 0.27f, 1}; ///< a touch button under the finger
    Colour hudDrawer{0.012f, 0.026f, 0.05f, 0.98f};
    bool hudOptionsList = false, hudRoundButtons = false;
    float hudRimScale = 1, hudRimGlow = 0; ///< factor for the width of rims; width of their glow, in units
    bool hudSolidUse = false, hudCoinLeft = false, hudPlainCaption = false;
    Colour hudPromptPill{0, 0, 0, 0.3f};
    bool hudPromptRim = false, hudOpaqueStatus = false;
    Picture hudCutTile;
    /// Chooses another arrangement of the mobile edition's display and touch buttons.
    bool hudMockupLayout = false;
    /// The plates behind dust, money and section in that arrangement.
    Colour hudStatusCard{0.015f, 0.03f, 0.07f, 0.9f};
    Picture hudButtonFace, hudButtonGlow, hudUseFace, hudUseGlow;
    std::vector<KitSprite> hudIcons;
    Picture hudStickBase, hudStickKnob;

    // Splash screens
    Colour backdrop{0.025f, 0.045f, 0.085f, 1}, card{0.055f, 0.1f, 0.16f, 1},
        cardInner{0.08f, 0.15f, 0.22f, 1}, button{0.08f, 0.18f, 0.24f, 1},
        closeButton{0.16f, 0.22f, 0.29f, 1}, accent{0.12f, 0.79f, 0.82f, 1}, highlight{1, 0.72f, 0.25f, 1},
        text{0.94f, 0.97f, 1, 1}, textOnHighlight{0.025f, 0.045f, 0.085f, 1}, muted{0.6f, 0.72f, 0.8f, 1},
        footer{0.45f, 0.6f, 0.68f, 1}, star{0.5f, 0.8f, 0.9f, 1}, track{0.09f, 0.17f, 0.23f, 1},
        vaelTint{0.55f, 0.72f, 0.78f, 1};
    bool chamferTiles = false;
    std::string splashTag = "CO-OP LUNAR CLEANUP", splashTitle = "YOUR NEXT SHIFT\nSTARTS ON THE VAEL.",
                splashFooter = "CLEAN THE VAEL  /  BUILD YOUR BASE  /  BRING YOUR CREW";

    // The look of `VaelSimpleKit`, for the main menu
    Colour simpleCream = Colour::Bytes(242, 237, 228), simpleSoft = Colour::Bytes(186, 181, 175),
           simpleFaint = Colour::Bytes(160, 156, 150), simpleDimmed = Colour::Bytes(109, 106, 108),
           simpleInk = Colour::Bytes(28, 33, 48), simpleOrange = Colour::Bytes(255, 122, 46),
           simpleRed = Colour::Bytes(255, 122, 107), simpleChipFill = Colour::Bytes(42, 41, 49),
           simplePillFill = Colour::Bytes(64, 62, 72), simpleBox{0.95f, 0.93f, 0.89f, 0.05f},
           simpleChipRim{0.95f, 0.93f, 0.89f, 0.13f}, simpleShade{0.025f, 0.03f, 0.04f, 0.9f},
           hazardDark = Colour::Bytes(28, 33, 48), hazardLight = Colour::Bytes(255, 122, 46),
           simpleDustTint = Colour::Bytes(50, 47, 56);

    // Workshop screens
    Colour workshopLabelIdle = Colour::Bytes(44, 49, 57), workshopLabelHover = Colour::Bytes(62, 68, 78),
           workshopDeep = Colour::Bytes(26, 29, 34), workshopCream = Colour::Bytes(242, 237, 228),
           workshopSoft = Colour::Bytes(201, 195, 184), workshopMuted = Colour::Bytes(143, 153, 166),
           workshopOrange = Colour::Bytes(242, 106, 27), workshopCyan = Colour::Bytes(70, 224, 240),
           workshopGreen = Colour::Bytes(127, 224, 160), workshopRed = Colour::Bytes(255, 122, 107),
           workshopTabBack = Colour::Bytes(36, 40, 47), workshopTabHover = Colour::Bytes(58, 64, 74),
           workshopPlateTop = Colour::Bytes(54, 59, 69), workshopPlateBottom = Colour::Bytes(43, 47, 55),
           workshopHudLine = Colour::Bytes(242, 237, 228).WithAlpha(0.82f),
           workshopHudDark = Colour::Bytes(12, 14, 18);

    // Pause menu and shops
    bool pauseLogo = true, pauseTiles = false;
    Colour surveyDim{0, 0, 0, 0.62f};
    bool surveyPlate = false, shopCards = false;

    // Menu windows of glass or slate
    Colour menuWhite{0.94f, 0.96f, 1, 1}, menuMuted{0.69f, 0.76f, 0.85f, 1},
        menuOrange = Colour::Bytes(251, 177, 57), menuRule{0.78f, 0.85f, 0.94f, 0.18f},
        menuSolidTop{0.17f, 0.21f, 0.29f, 0.92f}, menuSolidBottom{0.14f, 0.18f, 0.25f, 0.92f},
        menuSolidRim{0.78f, 0.85f, 0.94f, 0.22f}, menuTextIdle{0.84f, 0.88f, 0.94f, 1};

    // More for workshop screens
    std::vector<KitSprite> workshopSprites;
    bool workshopScrews = true, workshopStripes = true, workshopPegHoles = true, workshopCardTiles = false;

private:
    static Picture Find(const std::vector<KitSprite>& sprites, std::string_view key);
};
