#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A plate with round corners that fills its element, or only its outline.
class VaelHudPanel final : public Graphic {
    COMPONENT(VaelHudPanel, Graphic);

public:
    float radius = 20; ///< of its corners
    float line = 0;    ///< width of the outline, if only that is drawn

private:
    void Fill(GraphicMesh& mesh) override;
};
