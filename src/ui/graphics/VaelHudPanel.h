#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A plate with round corners that fills its element, or only its outline.
class VaelHudPanel final : public Graphic {
    COMPONENT(VaelHudPanel, Graphic);

public:
    float radius = 20; ///< of the corners, in units
    float line = 0;    ///< width of the outline; at 0 the plate is filled instead

private:
    void Fill(GraphicMesh& mesh) override;
};
