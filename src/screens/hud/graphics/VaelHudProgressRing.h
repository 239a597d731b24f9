#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A ring that fills clockwise from the top, with a faint track behind it.
class VaelHudProgressRing final : public Graphic {
    COMPONENT(VaelHudProgressRing, Graphic);

public:
    float thickness = 2.2f;
    Colour trackColor{0.72f, 0.78f, 0.87f, 0.28f};

    /// From 0 to 1.
    void SetProgress(float value, const Colour& tint);
    float Progress() const { return amount; }

private:
    void Fill(GraphicMesh& mesh) override;

    float amount = 0;
    Colour activeColor = Colour::Bytes(251, 177, 57);
};
