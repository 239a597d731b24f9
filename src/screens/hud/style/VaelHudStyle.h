#pragma once
#include "engine/ui/Text.h"
#include "screens/hud/graphics/VaelHudBorder.h"
#include "screens/hud/graphics/VaelHudGlyph.h"
#include "ui/key/VaelUiKey.h"

namespace engine {
class Image;
}
class VaelHudPanel;

/// The look of plates and frames over the game: deep navy, a cyan rim, amber for what matters now. All of it
/// comes from the theme, as it is at the moment of asking.
class VaelHudStyle {
public:
    static const Colour& Navy();
    static const Colour& Cyan();
    static const Colour& Amber();
    /// Behind letters that stand on the picture without a plate: lit walls and the ground are bright.
    static constexpr TextShadow Shadow{{0.01f, 0.02f, 0.035f, 0.9f}, {0, -0.1f}, 0.55f, 0.25f};
    /// Behind thin lines and pale letters at the top of the picture.
    static constexpr Colour Shade{0.03f, 0.035f, 0.045f, 0.5f};
    static std::shared_ptr<const Sprite> Tile(); ///< the plate, to be sliced and tinted

    /// A frame all round the parent.
    static VaelHudBorder& Border(UiParent parent, const Colour& tint, float thickness, float radius);
    /// The shade behind letters that stand on the picture. The caller places it.
    static VaelHudPanel& Pill(UiParent parent, std::string_view name);
    /// A navy plate. The caller places it.
    static Image& Panel(UiParent parent, std::string_view name, Vec2 size);
    /// The mobile edition's plate behind figures, which stand further into the picture there. Made before
    /// them.
    static void MobileCard(UiParent parent, std::string_view name, Vec2 size, const Colour& rim);
    /// One sign of a parent, about a point that is a share of the parent's size. The caller may move it.
    static VaelHudGlyph& Glyph(UiParent parent, VaelHudGlyph::Symbol symbol, Vec2 anchor, Vec2 size,
                               const Colour& tint);
};
