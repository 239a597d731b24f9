#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A plate with round corners, as large as its element.
class VaelHudPanel final : public Graphic {
    COMPONENT(VaelHudPanel, Graphic);

public:
    float radius = 20; ///< of its corners

private:
    void Fill(GraphicMesh& mesh) override;
};
