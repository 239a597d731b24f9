#pragma once
#include "Game.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/ui/Text.h"
#include "play/map/MapMark.h"

class VaelWorld;

/// The small moon over a station's desk: it turns, shows how much of the large one is clean and where
/// vehicles, crewmates and the newest waypoint are, and a screen beside it counts the clean sections.
class VaelCollectorGlobe final : public Component {
    COMPONENT(VaelCollectorGlobe);

public:
    Ref<Text> readout; ///< stands in the world, read from its −z side
    float spinDegreesPerSecond = 2;

    /// Call this in each frame in which somebody looks at a point of its surface: a light shows them where.
    void AimAt(DVec3 point);

    void Update();

protected:
    void OnStart() override;

private:
    void ShowPoints();
    void ShowNumbers();

    Ref<VaelWorld> world;
    Ref<MeshRenderer> renderer;
    std::vector<MapMark> marks;
    uint64_t aimedIn = 0;   ///< a frame
    int shown = -1;         ///< the numbers' revision
    float angle = 0;        ///< degrees
    double nextRefresh = 0; ///< unscaled time
};
