#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A soft glow that fades from the middle of its element to the edge.
class VaelRadialGlow final : public Graphic {
    COMPONENT(VaelRadialGlow, Graphic);

private:
    void Fill(GraphicMesh& mesh) override;
};
