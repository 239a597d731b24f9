#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A plate with round corners, as large as its element, or only its outline.
class VaelHudPanel final : public Graphic {
    COMPONENT(VaelHudPanel, Graphic);

public:
    float radius = 20; ///< of its corners
    float line = 0;    ///< width of the outline that is drawn instead of the plate

private:
    void Fill(GraphicMesh& mesh) override;
};
