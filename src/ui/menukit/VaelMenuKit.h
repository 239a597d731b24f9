#pragma once
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "services/audio/VaelSound.h"
#include "ui/key/VaelUiKey.h"

class VaelHudPanel;

/// Builds menu windows of slate glass: soft shadows below the letters, white and muted texts, amber accents.
/// Each screen owns one while it is open. Everything is placed from its parent's top left corner, in units of
/// a 1920 × 1080 frame, y downwards.
class VaelMenuKit {
public:
    VaelMenuKit();

    /// A screen's canvas: it scales with the window, and higher orders lie on top. One of that name below the
    /// parent is used again as it is.
    static engine::Canvas& Canvas(UiParent parent, std::string_view name, int order);
    /// Fills the parent, less a margin.
    static void Stretch(Element& element, float inset = 0) { element.Stretch(inset); }

    Element& Rect(UiParent parent, std::string_view name, float x, float y, float width, float height);
    /// A plate with round corners.
    VaelHudPanel& Panel(UiParent parent, std::string_view name, float x, float y, float width, float height,
                        const Colour& colour, float radius);
    /// A text, translated by the caller. Translations that are too long shrink before they are cut.
    Text& Label(UiParent parent, std::string_view text, float x, float y, float width, float height,
                float size, const Colour& colour, bool heavy = false);

    static const Colour& White();
    static const Colour& Muted();
    static const Colour& Orange();
    static const Colour& Rule();
    static const Colour& SolidTop();
    static const Colour& SolidBottom();
    static const Colour& SolidRim();
    static const Colour& TextIdle();

    std::shared_ptr<Font> font, bold;
    std::function<void(VaelSound, float)> play; ///< the screen's sounds, with a gain
    float maxRadius = 1e30f;                    ///< of panels' corners
    float textScale = 1;
    bool solid = false; ///< slate instead of glass
};
