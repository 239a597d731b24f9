#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A frame with round corners along the inside of its element, to highlight a control.
class VaelTutorialRing final : public Graphic {
    COMPONENT(VaelTutorialRing, Graphic);

public:
    void Set(float radius, float thickness);

private:
    void Fill(GraphicMesh& mesh) override;

    float radius = 20, thickness = 4;
};
