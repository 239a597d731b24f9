#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A sector of the moon as a small hexagon, with a tick in it once it is clean.
class VaelCompassSectionIcon final : public Graphic {
    COMPONENT(VaelCompassSectionIcon, Graphic);

public:
    void SetComplete(bool on);

private:
    void Fill(GraphicMesh& mesh) override;

    bool complete = false;
};
