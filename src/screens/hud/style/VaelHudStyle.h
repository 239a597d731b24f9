#pragma once
#include "screens/hud/graphics/VaelHudBorder.h"
#include "ui/key/VaelUiKey.h"

namespace engine {
class Image;
}

/// The look of plates and frames over the game: deep navy, a cyan rim, amber for what matters now. All of it
/// comes from the theme, as it is at the moment of asking.
class VaelHudStyle {
public:
    static const Colour& Navy();
    static const Colour& Cyan();
    static const Colour& Amber();
    static std::shared_ptr<const Sprite> Tile(); ///< the plate, to be sliced and tinted

    /// A frame all round the parent.
    static VaelHudBorder& Border(UiParent parent, const Colour& tint, float thickness, float radius);
    /// A navy plate. The caller places it.
    static Image& Panel(UiParent parent, std::string_view name, Vec2 size);
};
