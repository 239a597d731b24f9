#pragma once
#include "ui/kit/UiKit.h"

class VaelHudPanel;

/// Builds menu windows of slate glass: soft shadows below the letters, white and muted texts, amber accents.
class VaelMenuKit : public UiKit {
public:
    VaelMenuKit();

    /// Fills the parent, less a margin.
    static void Stretch(Element& element, float inset = 0) { element.Stretch(inset); }

    /// A plate with round corners.
    VaelHudPanel& Panel(UiParent parent, std::string_view name, float x, float y, float width, float height,
                        const Colour& colour, float radius);
    /// A text, translated by the caller. Translations that are too long shrink before they are cut.
    engine::Text& Label(UiParent parent, std::string_view text, float x, float y, float width, float height,
                        float size, const Colour& colour, bool heavy = false);

    static const Colour& White();
    static const Colour& Muted();
    static const Colour& Orange();
    static const Colour& Rule();
    static const Colour& SolidTop();
    static const Colour& SolidBottom();
    static const Colour& SolidRim();
    static const Colour& TextIdle();

    Face bold;
    float maxRadius = 1e30f; ///< of panels' corners
    float textScale = 1;
    bool solid = false; ///< slate instead of glass
};
