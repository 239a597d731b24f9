#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

#include <vector>

/// A thick dashed arrow along a curve, whose dashes march towards its head. Lengths are in units of its
/// element.
class VaelTutorialArrow final : public Graphic {
    COMPONENT(VaelTutorialArrow, Graphic);

public:
    std::vector<Vec2> points; ///< from its tail to its tip
    float width = 14, outline = 4, dash = 30, gap = 16, headLength = 40, headWidth = 46;
    float march = 0; ///< how far the dashes have moved
    Colour outlineColour{0.1f, 0.11f, 0.13f, 0.9f};

    /// After any of these has changed.
    void Refresh() { Redraw(); }

private:
    void Fill(GraphicMesh& mesh) override;
    Vec2 At(float distance) const;
    void Strip(GraphicMesh& mesh, float from, float to, float wide, const Colour& colour) const;

    std::vector<float> along; // the path's length at each point
};
