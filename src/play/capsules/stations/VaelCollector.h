#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "rules/capsules/VaelStationSites.h"

#include <vector>

class VaelDustStation;
class VaelWorld;

/// The building that takes the moon's dust: at home and, as copies, at three far sites. On its root object.
class VaelCollector final : public Component {
    COMPONENT(VaelCollector);

public:
    Ref<VaelWorld> world;
    Ref<VaelDustStation> receiver;
    VaelStationSites::Site site = VaelStationSites::North;
    std::vector<Vec2> outline; ///< x and z of its walls' outer faces; the model sets it

    /// Its index in `world.stations`, by which messages refer to what stands in it; −1 if it has none.
    int Station() const;
    /// Whether a place is between the inner and the outer faces of its walls, which are hollow.
    bool InWall(DVec3 place) const;

private:
    void OnCreated() override;
};
