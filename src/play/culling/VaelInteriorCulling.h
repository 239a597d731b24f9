#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace engine {
class Renderer;
}
class VaelCollectorInteriorGrade;

/// Hides what stands still inside a building while the camera is too far away to look into its windows. One
/// for the whole program, made after the first scene has loaded.
class VaelInteriorCulling final : public Component {
    COMPONENT(VaelInteriorCulling);

public:
    static void Boot();
    static int HiddenCount(); ///< how many renderers are hidden

    void LateUpdate();

private:
    struct Station {
        Ref<VaelCollectorInteriorGrade> room;
        std::vector<Ref<Renderer>> renderers;
        bool hidden = false;
    };
    void Rescan();
    static void Collect(Station& station);
    static void Show(Station& station, bool shown);
    static bool Unseen(const Station& station, DVec3 eye);

    std::vector<Station> stations;
    std::vector<Ref<VaelCollectorInteriorGrade>> scanned; ///< all rooms at the last scan
    double rescanAt = 0;                                  ///< unscaled time of the next search
    size_t refreshed = 0;
};
