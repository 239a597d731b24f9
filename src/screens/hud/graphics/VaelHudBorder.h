#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A frame inside its element's rectangle, with round corners or cut ones, and a glow outside if the theme
/// has one.
class VaelHudBorder final : public Graphic {
    COMPONENT(VaelHudBorder, Graphic);

public:
    float radius = 16;      ///< of its outer edge's corners
    float thickness = 1.6f; ///< before the theme's share
    bool chamfer = false;   ///< cuts the corners

    void Tint(const Colour& colour, float width);

private:
    void Fill(GraphicMesh& mesh) override;
};
