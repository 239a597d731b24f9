#pragma once
#include "Game.h"
#include "engine/graphics/LineRenderer.h"

class VaelWorld;

/// The crew's waypoints as beams of light that stand on the ground and are seen from afar. On the world's
/// object.
class VaelWaypoints final : public Component {
    COMPONENT(VaelWaypoints);

public:
    void Update();

protected:
    void OnStart() override;

private:
    void Sync();

    Ref<VaelWorld> world;
    std::shared_ptr<Material> material;
    std::vector<Ref<LineRenderer>> beams; ///< one for each waypoint; spare ones are disabled
    int shown = -1;                       ///< the revision of the waypoints that the beams show
};
