#pragma once
#include "engine/ui/Text.h"
#include "screens/hud/graphics/VaelHudBorder.h"
#include "screens/hud/graphics/VaelHudGlyph.h"
#include "ui/key/VaelUiKey.h"

namespace engine {
class Image;
}
class VaelHudPanel;

/// The look of plates and frames over the game: deep navy, a cyan rim, amber for whatever matters now. All of
/// it is read from the current theme on each call.
class VaelHudStyle {
public:
    static const Colour& Navy();
    static const Colour& Cyan();
    static const Colour& Amber();
    /// For letters without a plate: lit walls and the ground are bright.
    static constexpr TextShadow Shadow{{0.01f, 0.02f, 0.035f, 0.9f}, {0, -0.1f}, 0.55f, 0.25f};
    /// For thin lines and pale letters at the top of the picture.
    static constexpr Colour Shade{0.03f, 0.035f, 0.045f, 0.5f};
    static std::shared_ptr<const Sprite> Tile(); ///< the plate; slice and tint it

    /// A frame along the edges of the parent.
    static VaelHudBorder& Border(UiParent parent, const Colour& tint, float thickness, float radius);
    /// The shade behind letters without a plate. The caller sets its position.
    static VaelHudPanel& Pill(UiParent parent, std::string_view name);
    /// A navy plate. The caller sets its position.
    static Image& Panel(UiParent parent, std::string_view name, Vec2 size);
    /// The mobile edition's plate behind numbers, which are further from the edge there. Make it before them.
    static void MobileCard(UiParent parent, std::string_view name, Vec2 size, const Colour& rim);
    /// A symbol in a parent, centred on a point given as a share of the parent's size. The caller may move
    /// it.
    static VaelHudGlyph& Glyph(UiParent parent, VaelHudGlyph::Symbol symbol, Vec2 anchor, Vec2 size,
                               const Colour& tint);
};
