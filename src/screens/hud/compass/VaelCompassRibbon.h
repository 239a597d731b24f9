#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// The compass's tape: a tick for every five degrees, and a pointer for the direction in which the player
/// looks. It fades towards both ends.
class VaelCompassRibbon final : public Graphic {
    COMPONENT(VaelCompassRibbon, Graphic);

public:
    static constexpr float End = 352; ///< units from the middle; nothing beyond is visible

    /// The position of a direction, in units from the middle. The direction is in degrees to the right of the
    /// player's view.
    static float PlaceOf(float bearing);
    /// The opacity at a position on the tape.
    static float EdgeFade(float x);
    /// Fades a graphic that is centred at this position on the tape.
    static void FadeEnds(GraphicMesh& mesh, float middle);

    /// Degrees clockwise from north.
    void SetHeading(float degrees);
    float Heading() const { return heading; }

private:
    void Fill(GraphicMesh& mesh) override;

    float heading = 0;
};
