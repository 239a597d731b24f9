#pragma once
#include "Game.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/ui/Text.h"
#include "play/map/MapMark.h"

class VaelWorld;

/// The small moon over a station's desk. It turns, and shows which sections are clean, where the newest
/// waypoint is, and where up to eight vehicles and crewmates are. A screen on the desk counts the clean
/// sections.
class VaelCollectorGlobe final : public Component {
    COMPONENT(VaelCollectorGlobe);

public:
    Ref<Text> readout; ///< on the desk's screen; read from its −z side
    float spinDegreesPerSecond = 2;

    /// Call this in each frame in which the player looks at a point of the globe, which a light then marks.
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
    uint64_t aimedIn = 0;   ///< the last frame in which the player looked at it
    int shown = -1;         ///< `Counts::revision` of the numbers on the desk's screen; −1: none yet
    float angle = 0;        ///< degrees
    double nextRefresh = 0; ///< unscaled time
};
