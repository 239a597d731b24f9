#pragma once
#include "engine/ui/Graphic.h"
#include "play/map/MapMark.h"

/// A mark on the compass's tape: the symbol of a station, crewmate or waypoint in a thin ring. It fades
/// towards the tape's ends.
class VaelCompassServiceIcon final : public Graphic {
    COMPONENT(VaelCompassServiceIcon, Graphic);

public:
    void SetKind(MapMark::Kind value);
    /// Units from the tape's middle.
    void SetTapePosition(float x);

private:
    void Fill(GraphicMesh& mesh) override;

    MapMark::Kind kind = MapMark::Kind::Station;
    float tapePosition = 0;
};
