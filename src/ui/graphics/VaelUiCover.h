#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

struct VaelRadioTrack;

/// The picture of a radio track: a night sky in the track's colours over the moon's horizon, with its own
/// stars and craters, and rings that spread from a light, faster when the bass is strong. It changes every
/// frame, so give it a canvas of its own. The caller must clip what reaches beyond its element.
class VaelUiCover final : public Graphic {
    COMPONENT(VaelUiCover, Graphic);

public:
    void Show(const VaelRadioTrack& track);
    float beat = 0; ///< strength of the bass, 0 to 1

    void LateUpdate();

private:
    void Fill(GraphicMesh& mesh) override;

    Colour sky{0.1f, 0.2f, 0.4f}, glow{0.4f, 0.8f, 1};
    int32_t seed = 0;
    float phase = 0; ///< how far the first ring round the light has grown, 0 to 1
};
