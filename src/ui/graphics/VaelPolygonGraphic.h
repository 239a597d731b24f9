#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

#include <vector>

/// A convex shape with a rim, which can fill up with another colour from the bottom.
class VaelPolygonGraphic final : public Graphic {
    COMPONENT(VaelPolygonGraphic, Graphic);

public:
    /// Corners in order, relative to the middle of the element.
    void SetPoints(std::vector<Vec2> corners);
    void Set(const Colour& fill, const Colour& rim, float rimWidth, const Colour& rising, float progress);

private:
    void Fill(GraphicMesh& mesh) override;

    std::vector<Vec2> points;
    Colour fill{0.3f, 0.35f, 0.42f, 1}, rim, rising{0.35f, 0.79f, 0.55f, 1};
    float rimWidth = 3, progress = 0;
};
