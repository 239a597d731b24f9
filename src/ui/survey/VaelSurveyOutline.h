#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A thin line inside an element: along its edges, or as the largest circle that fits into it.
class VaelSurveyOutline final : public Graphic {
    COMPONENT(VaelSurveyOutline, Graphic);

public:
    void Set(float lineWidth, bool asCircle);

private:
    void Fill(GraphicMesh& mesh) override;

    float width = 1.2f;
    bool round = false;
};
