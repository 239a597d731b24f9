#pragma once
#include "ui/graphics/VaelUiDustFill.h"

/// The bright line along the surface of the dust in a `VaelUiDustFill`, drawn over the same rectangle.
class VaelUiDustSurface final : public Graphic {
    COMPONENT(VaelUiDustSurface, Graphic);

public:
    Ref<VaelUiDustFill> fill;
    float width = 2.2f;

    void LateUpdate();

private:
    void Fill(GraphicMesh& mesh) override;
    bool Shown() const { return fill && fill->level > 0.001f && fill->level < 0.999f; }

    bool wasShown = false;
};
