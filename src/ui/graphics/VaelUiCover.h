#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

struct VaelRadioTrack;

/// The picture of a radio track: a night over the moon in the track's colours, with its own stars and
/// craters, and a light that pulses with the music. It changes every frame, so give it a canvas of its own;
/// the caller must clip what reaches beyond its element.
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
    float phase = 0; ///< of the rings round the light
};
