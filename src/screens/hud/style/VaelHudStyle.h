#pragma once
#include "engine/ui/Text.h"
#include "screens/hud/graphics/VaelHudBorder.h"
#include "screens/hud/graphics/VaelHudGlyph.h"
#include "ui/key/VaelUiKey.h"

namespace engine {
class Image;
}
class VaelHudPanel;

/// The look of plates and frames over the game: deep navy, a cyan rim, amber for whatever matters now. Its
/// functions read the current theme on each call.
class VaelHudStyle {
public:
    static const Colour& Navy();
    static const Colour& Cyan();
    static const Colour& Amber();
    /// Makes letters without a plate readable on lit walls and bright ground.
    static constexpr TextShadow Shadow{{0.01f, 0.02f, 0.035f, 0.9f}, {0, -0.1f}, 0.55f, 0.25f};
    /// The colour behind thin lines and pale letters at the top of the picture.
    static constexpr Colour Shade{0.03f, 0.035f, 0.045f, 0.5f};
    static std::shared_ptr<const Sprite> Tile(); ///< the plate's sprite, to be sliced and tinted

    /// A frame along the edges of the parent.
    static VaelHudBorder& Border(UiParent parent, const Colour& tint, float thickness, float radius);
    /// A plate with round corners, to put behind letters. The caller sets its position.
    static VaelHudPanel& Pill(UiParent parent, std::string_view name);
    /// A navy plate. The caller sets its position.
    static Image& Panel(UiParent parent, std::string_view name, Vec2 size);
    /// In the mobile edition, adds the plate behind a card's contents; elsewhere does nothing. Call this
    /// before adding the contents, or the plate covers them.
    static void MobileCard(UiParent parent, std::string_view name, Vec2 size, const Colour& rim);
    /// A symbol in a parent, centred on a point given as a share of the parent's size. The caller may move
    /// it.
    static VaelHudGlyph& Glyph(UiParent parent, VaelHudGlyph::Symbol symbol, Vec2 anchor, Vec2 size,
                               const Colour& tint);
};
