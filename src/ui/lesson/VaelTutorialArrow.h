#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

#include <vector>

/// A dashed arrow along a path, with a dark outline. Call `Redraw` after changing it.
class VaelTutorialArrow final : public Graphic {
    COMPONENT(VaelTutorialArrow, Graphic);

public:
    VaelTutorialArrow() { SetTakesPointer(false); }

    std::vector<Vec2> points; ///< from its tail to its tip, in the element's own units
    float width = 14, outline = 4, dash = 30, gap = 16, headLength = 40, headWidth = 46;
    float march = 0; ///< how far the dashes have moved towards the head, in units
    Colour outlineColour{0.1f, 0.11f, 0.13f, 0.9f};

private:
    void Fill(GraphicMesh& mesh) override;
    /// Returns the part of the path between two distances from its tail. Leaves out corners closer than
    /// `margin` to that part's ends, because their round joints would stick out.
    std::vector<Vec2> Piece(float from, float to, float margin) const;
};
