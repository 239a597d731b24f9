#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

#include <span>
#include <vector>

/// Rounded bars that dance to music, with caps that fall slowly. They change every frame, so give them a
/// canvas of their own.
class VaelUiSpectrum final : public Graphic {
    COMPONENT(VaelUiSpectrum, Graphic);

public:
    void Show(std::span<const float> levels); ///< 0 to 1; call this once a frame. If empty, no bars are drawn
    void LateUpdate();

    Colour low{0.2f, 0.8f, 1}, high{1, 0.7f, 0.25f}; ///< at the bottom, and at the top of a full bar
    Colour cap;
    float gap = 0.35f; ///< between bars, as a share of a bar and its gap together
    /// The least height of a bar, as a share of the element's height. Bars are also never lower than they are
    /// wide.
    float minimum = 0.04f;

private:
    void Fill(GraphicMesh& mesh) override;

    std::vector<float> values, peaks;
};
