#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

#include <span>
#include <vector>

/// Rounded bars that dance to music, with caps that fall slowly. Moves every frame, so it wants a canvas of
/// its own.
class VaelUiSpectrum final : public Graphic {
    COMPONENT(VaelUiSpectrum, Graphic);

public:
    void Show(std::span<const float> levels); ///< 0 to 1, once a frame; none for no bars
    void LateUpdate();

    Colour low{0.2f, 0.8f, 1}, high{1, 0.7f, 0.25f}; ///< at the foot, and at the top of a full bar
    Colour cap;
    float gap = 0.35f;     ///< of each bar's place
    float minimum = 0.04f; ///< height of a silent bar

private:
    void Fill(GraphicMesh& mesh) override;

    std::vector<float> values, peaks;
};
