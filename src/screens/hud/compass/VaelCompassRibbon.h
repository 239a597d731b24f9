#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// The compass's tape: a tick for every five degrees, and a pointer over the direction in which the player
/// looks. It fades towards both ends.
class VaelCompassRibbon final : public Graphic {
    COMPONENT(VaelCompassRibbon, Graphic);

public:
    static constexpr float End = 352; ///< units from the middle; nothing is to be seen beyond

    /// How far from the middle a direction stands, given in degrees to the right of the player's view.
    static float PlaceOf(float bearing);
    /// The opacity of what stands at a place on the tape.
    static float EdgeFade(float x);
    /// Fades what a graphic drew whose middle is at a place on the tape.
    static void FadeEnds(GraphicMesh& mesh, float middle);

    /// Degrees from north, to the right.
    void SetHeading(float degrees);
    float Heading() const { return heading; }

private:
    void Fill(GraphicMesh& mesh) override;

    float heading = 0;
};
