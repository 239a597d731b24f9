#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "engine/tasks/Routine.h"

#include <vector>

class VaelCollector;

/// Puts up the buildings of the world's stations, one per frame, home first. A component of the world's
/// object.
class VaelStationBuildings final : public Component {
    COMPONENT(VaelStationBuildings);

public:
    static constexpr const char* Model = "Vael/Collector";

    /// Those that stand so far, in the order of `world.stations`.
    const std::vector<Ref<VaelCollector>>& All() const { return buildings; }

    /// Whether the home station stands, so that players may arrive. Also true where there is nothing to put
    /// up.
    bool HomeStands() const { return ready; }

private:
    void OnStart() override;
    Routine PutUp();

    std::vector<Ref<VaelCollector>> buildings;
    bool ready = false;
};
