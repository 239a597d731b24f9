#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "engine/tasks/Routine.h"

#include <vector>

class VaelCollector;

/// Puts up the buildings of the world's stations: home at once, the copies one a frame. On the world's
/// object.
class VaelStationBuildings final : public Component {
    COMPONENT(VaelStationBuildings);

public:
    static constexpr const char* Model = "Vael/Collector";

    /// In the order of `world.stations`; empty until they stand.
    const std::vector<Ref<VaelCollector>>& All() const { return buildings; }

    /// Whether players may arrive; also true where there is nothing to put up.
    bool HomeStands() const { return ready; }

private:
    void OnStart() override;
    Routine PutUp();

    std::vector<Ref<VaelCollector>> buildings;
    bool ready = false;
};
