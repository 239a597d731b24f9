#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A frame along the inside of its element, with round or cut corners, and a glow outside if the theme has
/// one.
class VaelHudBorder final : public Graphic {
    COMPONENT(VaelHudBorder, Graphic);

public:
    float radius = 16;      ///< of the outer edge's corners
    float thickness = 1.6f; ///< before the theme scales it
    bool chamfer = false;   ///< cuts the corners instead of rounding them

    void Tint(const Colour& colour, float width);

private:
    void Fill(GraphicMesh& mesh) override;
};
