#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A colour that fades out towards the right.
class VaelHudFade final : public Graphic {
    COMPONENT(VaelHudFade, Graphic);

public:
    float plateau = 0.4f; ///< the share of the width, from the left, that doesn't fade

private:
    void Fill(GraphicMesh& mesh) override;
};
